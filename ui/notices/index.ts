export {
  default as EditorNotices,
  type EditorNotice,
  type EditorNoticeChoice,
} from './EditorNotices.vue'
