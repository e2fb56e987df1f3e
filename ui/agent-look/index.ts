export {
  agentAvatarEyes,
  agentAvatarMask,
  agentAvatarSvg,
  agentEyeColor,
  agentLookImage,
  type AgentExpression,
} from './avatar.ts'
export {
  AGENT_FINISHES,
  AGENT_SHAPES,
  agentShapeOf,
  CONTENT_COLOR_HEX,
  CONTENT_COLORS,
  DEFAULT_AGENT_LOOK,
  normalizeAgentLook,
  randomAgentLook,
  type AgentFinish,
  type AgentLook,
  type AgentShape,
  type ContentColor,
} from './look.ts'
export { AGENT_SHAPE_ART, wavyCirclePath } from './shapes.ts'
