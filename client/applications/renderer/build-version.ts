/** The release that this build is. */
export { version as BUILD_VERSION } from '../../../package.json'
