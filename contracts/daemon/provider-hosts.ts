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

/** The MCP servers and APIs that the person's connections reach. */
export const SERVICE_HOSTS = {
  githubMcp: 'api.githubcopilot.com',
  githubApi: 'api.github.com',
  githubAvatars: 'avatars.githubusercontent.com',
  linearMcp: 'mcp.linear.app',
  linearApi: 'api.linear.app',
  gmailMcp: 'gmailmcp.googleapis.com',
  googleCalendarMcp: 'calendarmcp.googleapis.com',
  googleApi: 'www.googleapis.com',
  corvanex: 'app.corvanex.example',
} as const

/** What Google's OAuth scopes begin with. */
export const GOOGLE_SCOPE = 'https://www.googleapis.com/auth/'

/** The schema that OpenCode publishes for its themes. */
export const OPENCODE_THEME_SCHEMA = 'https://opencode.ai/theme.json'
