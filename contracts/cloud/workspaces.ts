/**
 * Workspaces, in which accounts work together: their members, invitations and teamspaces, and the log
 * of what was done to them. Clients only read these records; every change is a method of the
 * controller, and the cloud decides which rows each caller sees.
 */

import type { EntityFilter } from 'remult'
import type { ContentGrantRole } from '../daemon/content/grants.ts'
import { type CloudController, cloudController, installed } from './controller.ts'
import {
  choice,
  type CloudEntity,
  cloudEntity,
  type CloudRow,
  createdAt,
  date,
  flag,
  IdField,
  IdRefField,
  json,
  moment,
  optionalText,
  text,
} from './entity.ts'

/** Owners and admins administer people and teamspaces, which opens no content to them. */
export const WORKSPACE_ROLES = ['owner', 'admin', 'member', 'guest'] as const
export type WorkspaceRole = (typeof WORKSPACE_ROLES)[number]

export const INVITATION_ROLES = ['admin', 'member', 'guest'] as const
export type InvitationRole = (typeof INVITATION_ROLES)[number]

export const WORKSPACE_MEMBER_STATUSES = ['active', 'removed'] as const

/** Members join open teamspaces by themselves and are added to closed ones; private ones are hidden. */
export const TEAMSPACE_VISIBILITIES = ['open', 'closed', 'private'] as const
export type TeamspaceVisibility = (typeof TEAMSPACE_VISIBILITIES)[number]

export const TEAMSPACE_ROLES = ['member', 'manager'] as const
export type TeamspaceRole = (typeof TEAMSPACE_ROLES)[number]

export const WORKSPACE_AUDIT_ACTIONS = [
  'member-removed',
  'member-left',
  'role-changed',
  /** What one person alone managed passed to an owner. */
  'manager-handoff',
  /** An owner made themself a manager. */
  'access-recovered',
  'workspace-deleted',
] as const

/** A member, a teamspace, an item with access of its own, or the workspace itself. */
export const WORKSPACE_AUDIT_SUBJECTS = ['account', 'teamspace', 'policy', 'workspace'] as const

/** What an entry of the log recorded; names stay after their people have left. */
export interface WorkspaceAuditDetail {
  /** Names by account id. */
  people?: Record<string, string>
  from?: string
  to?: string
  names?: string[]
  role?: WorkspaceRole
}

const workspace = {
  id: IdField('workspace'),
  name: text(),
  storeId: text({ dbName: 'sync_store_id' }),
  createdBy: IdRefField('account'),
  createdAt: createdAt(),
  /** The row is kept, but the workspace is gone for its members. */
  deletedAt: moment(),
}
export type Workspace = CloudRow<typeof workspace>

const workspaceMember = {
  id: IdField('workspace_member'),
  workspaceId: IdRefField('workspace'),
  accountId: IdRefField('account'),
  role: choice(WORKSPACE_ROLES, 'member'),
  status: choice(WORKSPACE_MEMBER_STATUSES, 'active'),
  joinedAt: createdAt(),
  removedAt: moment(),
}
export type WorkspaceMember = CloudRow<typeof workspaceMember>

/** Open while it is neither accepted nor revoked and has not expired. */
const invitation = {
  id: IdField('invitation'),
  workspaceId: IdRefField('workspace'),
  /** In lower case. */
  email: text(),
  role: choice(INVITATION_ROLES, 'member'),
  invitedBy: IdRefField('account'),
  expiresAt: date(),
  acceptedBy: optionalText(),
  acceptedAt: moment(),
  revokedAt: moment(),
  createdAt: createdAt(),
}
export type Invitation = CloudRow<typeof invitation>

const teamspace = {
  id: IdField('teamspace'),
  workspaceId: IdRefField('workspace'),
  /** The access policy, in the workspace's store, of every item placed in the teamspace. */
  policyId: text(),
  name: text(),
  visibility: choice(TEAMSPACE_VISIBILITIES, 'open'),
  /** Made with the workspace; everyone but guests belongs to it. */
  general: flag(),
  /** Hidden from navigation, with its content and access unchanged. */
  archivedAt: moment(),
  createdBy: IdRefField('account'),
  createdAt: createdAt(),
}
export type Teamspace = CloudRow<typeof teamspace>

const teamspaceMember = {
  id: IdField('teamspace_member'),
  teamspaceId: IdRefField('teamspace'),
  workspaceId: IdRefField('workspace'),
  accountId: IdRefField('account'),
  role: choice(TEAMSPACE_ROLES, 'member'),
  createdAt: createdAt(),
}
export type TeamspaceMember = CloudRow<typeof teamspaceMember>

const workspaceAudit = {
  id: IdField('workspace_audit'),
  workspaceId: IdRefField('workspace'),
  at: createdAt(),
  actorId: IdRefField('account'),
  action: choice(WORKSPACE_AUDIT_ACTIONS, 'member-removed'),
  subjectKind: choice(WORKSPACE_AUDIT_SUBJECTS, 'account'),
  subjectId: text(),
  detail: json<WorkspaceAuditDetail>(() => ({})),
}
export type WorkspaceAudit = CloudRow<typeof workspaceAudit>

type Rows<Row> = EntityFilter<Row> | Promise<EntityFilter<Row>>

/** The cloud's logic: the methods, and which rows of each table the caller sees. */
export interface WorkspaceDomain extends WorkspaceMethods {
  visibleWorkspaces(): Rows<Workspace>
  visibleMembers(): Rows<WorkspaceMember>
  visibleInvitations(): Rows<Invitation>
  visibleTeamspaces(): Rows<Teamspace>
  visibleTeamspaceMembers(): Rows<TeamspaceMember>
  visibleAudit(): Rows<WorkspaceAudit>
}

function domain(): WorkspaceDomain {
  return installed(WorkspaceController.domain, 'Workspace')
}

export const Workspace: CloudEntity<Workspace> = cloudEntity('workspaces', workspace, {
  apiPrefilter: () => domain().visibleWorkspaces(),
})
export const WorkspaceMember: CloudEntity<WorkspaceMember> = cloudEntity(
  'workspace_members',
  workspaceMember,
  { apiPrefilter: () => domain().visibleMembers() },
)
export const Invitation: CloudEntity<Invitation> = cloudEntity('invitations', invitation, {
  apiPrefilter: () => domain().visibleInvitations(),
})
export const Teamspace: CloudEntity<Teamspace> = cloudEntity('teamspaces', teamspace, {
  apiPrefilter: () => domain().visibleTeamspaces(),
})
export const TeamspaceMember: CloudEntity<TeamspaceMember> = cloudEntity(
  'teamspace_members',
  teamspaceMember,
  { apiPrefilter: () => domain().visibleTeamspaceMembers() },
)
export const WorkspaceAudit: CloudEntity<WorkspaceAudit> = cloudEntity(
  'workspace_audit',
  workspaceAudit,
  { apiPrefilter: () => domain().visibleAudit() },
)

/** Why the cloud refused a method, in the `code` of the error. */
export const workspaceErrorCodes = [
  'invalid-request',
  'unauthenticated',
  'unknown-workspace',
  'not-allowed',
  'unknown-invitation',
  'unverified-email',
  'too-many-invitations',
  'unknown-teamspace',
  'unknown-member',
  'last-owner',
  'unknown-policy',
] as const
export type WorkspaceErrorCode = (typeof workspaceErrorCodes)[number]

export interface MemberProfile {
  accountId: string
  role: WorkspaceRole
  name: string
  email: string
  image: string | null
}

export interface PendingInvitation {
  id: string
  workspaceId: string
  workspaceName: string
  role: InvitationRole
}

/** Content with access of its own: its titles and who has access, never the content. */
export interface RestrictedContent {
  policyId: string
  /** Whether the caller has access. */
  reached: boolean
  resources: { title: string }[]
  grants: { recipient: string; role: ContentGrantRole }[]
}

export interface WorkspaceMethods {
  /** Also makes its store and its general teamspace; the caller becomes the owner. */
  createWorkspace(argument: {
    name: string
    teamspaceName: string
  }): Promise<{ workspaceId: string }>
  /** A guest receives only themself. */
  members(argument: { workspaceId: string }): Promise<MemberProfile[]>
  /** Renews the invitation that an address already has. */
  invite(argument: { workspaceId: string; email: string; role: InvitationRole }): Promise<void>
  revokeInvitation(argument: { invitationId: string }): Promise<void>
  /** The open invitations to the caller's verified address. */
  pendingInvitations(): Promise<PendingInvitation[]>
  acceptInvitation(argument: { invitationId: string }): Promise<void>
  createTeamspace(argument: {
    workspaceId: string
    name: string
    visibility: TeamspaceVisibility
  }): Promise<void>
  renameTeamspace(argument: { teamspaceId: string; name: string }): Promise<void>
  archiveTeamspace(argument: { teamspaceId: string; archived: boolean }): Promise<void>
  /** Joins an open teamspace, adds someone, or changes a role there. */
  addTeamspaceMember(argument: {
    teamspaceId: string
    accountId: string
    role: TeamspaceRole
  }): Promise<void>
  removeTeamspaceMember(argument: { teamspaceId: string; accountId: string }): Promise<void>
  /** Removes someone, or leaves when the account is the caller's own. */
  removeMember(argument: { workspaceId: string; accountId: string }): Promise<void>
  changeRole(argument: {
    workspaceId: string
    accountId: string
    role: WorkspaceRole
  }): Promise<void>
  /** `name` is what the person typed to confirm. */
  deleteWorkspace(argument: { workspaceId: string; name: string }): Promise<void>
  restrictedContent(argument: { workspaceId: string }): Promise<RestrictedContent[]>
  /** Makes an owner a manager, in plain view of the others. */
  recoverAccess(
    argument: { teamspaceId: string } | { workspaceId: string; policyId: string },
  ): Promise<void>
  /** The accounts that can read under a policy which the caller reads too. */
  readers(argument: { workspaceId: string; policyId: string }): Promise<string[]>
}

export const WorkspaceController: CloudController<WorkspaceMethods, WorkspaceDomain> =
  cloudController<WorkspaceMethods, WorkspaceDomain>('Workspace', 'workspace', {
    createWorkspace: {},
    members: {},
    invite: {},
    revokeInvitation: {},
    pendingInvitations: {},
    acceptInvitation: {},
    createTeamspace: {},
    renameTeamspace: {},
    archiveTeamspace: {},
    addTeamspaceMember: {},
    removeTeamspaceMember: {},
    removeMember: {},
    changeRole: {},
    deleteWorkspace: {},
    restrictedContent: {},
    recoverAccess: {},
    readers: {},
  })
