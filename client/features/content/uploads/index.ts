export {
  contentTextMediaType,
  contentTextUpload,
  contentUpload,
  fileTitle,
  MAX_TITLE,
} from './uploads.ts'
