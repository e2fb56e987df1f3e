/**
 * The addresses of outside services, as each publishes them. They are settings of a build and are
 * checked against the services' documentation before a release.
 */

/** Where players and documents are linked from, and what serves them inside a frame. */
export const EMBED_HOSTS = {
  youtube: 'youtube.com',
  youtubeMusic: 'music.youtube.com',
  youtubeShort: 'youtu.be',
  youtubePrivate: 'youtube-nocookie.com',
  vimeo: 'vimeo.com',
  vimeoPlayer: 'player.vimeo.com',
  loom: 'loom.com',
  figma: 'figma.com',
  figmaEmbed: 'embed.figma.com',
  googleDocs: 'docs.google.com',
  googleDrive: 'drive.google.com',
} as const
