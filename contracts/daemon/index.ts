/**
 * The functions and values that the window takes of the content contracts; their types come from the
 * files themselves. What else lies in `content` is for whoever checks what crosses a boundary, and
 * may change without a look at the window.
 */

export { canonical, jsonObject } from '@zarvo/basics/json'
export { MARKDOWN_FONT_SIZE } from './canvas-limits.ts'
export { ACCOUNT_SIGN_IN_FAILURES, ZARVO_CLOUD } from '../cloud/profile.ts'
export {
  agentSessionRef,
  legacyOpenCodeSessionId,
  qualifyLegacySessionId,
  validAgentSessionId,
} from './agents.ts'
export { AGENT_CHANNEL_METHODS, AGENT_CONTENT_STATUS } from './content/agent-channel.ts'
export {
  AGENT_SESSION_PAGE,
  sessionDesks,
  sessionOrderKey,
  sessionPage,
} from './content/agent-sessions.ts'
export { parseBaseRecordsQuery, validateView } from './content/base-views.ts'
export { parseCalendarQuery } from './content/calendar-query.ts'
export { parseCalendarSyncCommand } from './content/calendar-sync.ts'
export { CALENDAR_KINDS, isCalendarCommand } from './content/calendar.ts'
export { cardLimits, sourceMarker } from './content/canvas.ts'
export {
  COMMENT_REACTIONS,
  isCommentable,
  isCommentCommand,
  parseCommentAnchor,
  parseCommentBody,
} from './content/comments.ts'
export { AGENT_EVENTS, AGENT_SCHEDULE_LIMITS } from './content/desk-agent.ts'
export { AGENT_FINISHES, agentShapeOf, CALENDAR_COLORS } from './looks.ts'
export { FILE_CHANNEL_METHODS, remoteFileFolder } from './content/file-channel.ts'
export { CONTENT_GRANT_ROLES } from './content/grants.ts'
export { ICON_KINDS } from './content/icons.ts'
export {
  CONTENT_FILE_ELSEWHERE,
  contentId,
  contentLinkTarget,
  contentPurgeAt,
  contentRecordKind,
  isContentId,
  isPersonalHome,
  isRecordKind,
  MAX_CONTENT_FILE_BYTES,
  MAX_CONTENT_REQUEST_BYTES,
  MAX_OPEN_DOCUMENTS,
  MAX_RECORD_PAGE,
  SHORTCUT_TARGET_KINDS,
} from './content/identity.ts'
export { parseImportCommand } from './content/imports.ts'
export { MAX_REVISIONS, parseContentOperation } from './content/operation.ts'
export { mapRecordMove } from './content/record-moves.ts'
export { relationAnchors, relationEvidence } from './content/relation-evidence.ts'
export {
  fieldPredicate,
  isRelationCommand,
  isUserPredicate,
  predicateLabel,
  userPredicateCode,
} from './content/relations.ts'
export {
  contentDocument,
  contentDocumentAnchors,
  contentDocumentPeople,
  contentDocumentText,
  isRichTextValue,
} from './content/rich-document.ts'
export {
  BASE_LIMITS,
  defaultRuzavure,
  fitsMain,
  isActiveMain,
  isBase,
  oneSource,
  oneTarget,
  validateRecordFields,
  validateRuzavure,
} from './content/ruzavures.ts'
export {
  parseServerUpdateApplied,
  parseServerUpdateReview,
  parseServerUpdateState,
  remoteCompatibility,
  SERVER_UPDATE_METHODS,
} from './content/server-updates.ts'
export { SHARED_TEXT_FORMAT } from './content/shared-documents.ts'
export { isTaskCommand, TASK_KINDS } from './content/task-commands.ts'
export { previewTaskMapping } from './content/task-moves.ts'
export { parseTaskQuery, QUERY_LIMITS, taskSettingsOf } from './content/task-query.ts'
export { TASK_CATEGORIES, taskClosed, validateTaskSettings } from './content/task-settings.ts'
export {
  TERMINAL_CHANNEL_LIMITS,
  TERMINAL_CHANNEL_METHODS,
  TERMINAL_UPLOAD_TYPES,
  terminalName,
} from './content/terminal-channel.ts'
export {
  isTitleMentionHref,
  placeTitleMentions,
  retitle,
  storedTitle,
} from './content/title-mentions.ts'
export { webLinkEmbed } from './content/web-link-embeds.ts'
export {
  currentWebLinkPreview,
  isWebAddress,
  previewTitle,
  validateWebLinkPreview,
  webLinkAddress,
  webLinkHost,
  webLinkTitle,
} from './content/web-links.ts'
export { defaultWorkView, WORK_VIEW_RECORD_SORTS } from './content/work-views.ts'
export {
  agentsFolder,
  agentWriteId,
  ENVIRONMENT_WORK_ID,
  executionId,
} from './execution-identity.ts'
export { locateMarkdownQuote, markdownQuote, mermaidKey, parseMarkdownTarget } from './mermaid.ts'
