export { contentTextMediaType, contentTextUpload, contentUpload } from './uploads.ts'
