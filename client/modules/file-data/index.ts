/** Whole files in a page: their bytes, pictures of a size that fits, and files for the person to keep. */
export { bytesBase64, contentBytes, dataAddress, downloadBytes, saveFile } from './data.ts'
export { drawPicture, encodePicture, type PictureLimits } from './pictures.ts'
