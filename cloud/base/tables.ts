/**
 * The cloud's own file. The first tables hold what no client ever reads; the others hold the records
 * that the contracts declare, with their names for tables and columns.
 */

import {
  openDatabase,
  type Database,
  type Migration,
  type OpenOptions,
} from '@zarvo/sqlite/database'

/**
 * Each entry builds on those before it: the second alters the devices table of the first, and the
 * third refers to accounts and devices. A change to the tables belongs in a new entry at the end,
 * as a file that has been through the old ones has their tables. Column order matters too, since
 * join_requests and keyring_removed are filled by INSERT without column names. The partial index
 * own_stores gives an account one store of each kind, but leaves workspace stores uncounted.
 * SQLite assigns a position that an INSERT leaves out, so sorting by it gives the order of
 * arrival.
 */
const FORMAT: Migration[] = [
  `
  CREATE TABLE identities (
    subject TEXT PRIMARY KEY,
    email TEXT NOT NULL UNIQUE,
    name TEXT NOT NULL,
    picture TEXT,
    passwordHash TEXT,
    verifiedAt INTEGER
  ) STRICT;
  CREATE TABLE sessions (
    digest TEXT PRIMARY KEY,
    subject TEXT NOT NULL REFERENCES identities,
    deviceId TEXT REFERENCES devices,
    usedAt INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX sessionsOfIdentity ON sessions (subject);
  CREATE TABLE mailLinks (
    digest TEXT PRIMARY KEY,
    subject TEXT REFERENCES identities,
    purpose TEXT NOT NULL CHECK (purpose IN ('verify', 'password')),
    expiresAt INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX mailLinksOfIdentity ON mailLinks (subject);
  CREATE TABLE providerLinks (
    provider TEXT NOT NULL,
    person TEXT NOT NULL,
    subject TEXT NOT NULL REFERENCES identities,
    PRIMARY KEY (provider, person)
  ) STRICT;

  CREATE TABLE accounts (
    id TEXT PRIMARY KEY,
    identity_subject TEXT NOT NULL UNIQUE REFERENCES identities,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE account_preferences (
    account_id TEXT PRIMARY KEY REFERENCES accounts,
    activity_order TEXT NOT NULL,
    hidden_activities TEXT NOT NULL,
    hidden_desk_sections TEXT NOT NULL,
    folder_pins TEXT NOT NULL,
    notifications_off TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE devices (
    id TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    name TEXT NOT NULL,
    platform TEXT NOT NULL,
    status TEXT NOT NULL,
    credential_hash TEXT NOT NULL UNIQUE,
    revoked_at INTEGER,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX devices_of_account ON devices (account_id);
  CREATE TABLE sync_stores (
    id TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    workspace_id TEXT,
    kind TEXT NOT NULL,
    created_by TEXT NOT NULL,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE UNIQUE INDEX own_stores ON sync_stores (account_id, kind) WHERE kind != 'workspace';
  CREATE TABLE environments (
    id TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    device_id TEXT REFERENCES devices,
    name TEXT NOT NULL,
    public_key TEXT NOT NULL,
    platform TEXT NOT NULL,
    version TEXT NOT NULL,
    harnesses TEXT NOT NULL,
    status TEXT NOT NULL,
    credential_hash TEXT NOT NULL,
    online INTEGER NOT NULL,
    last_seen_at INTEGER,
    removed_at INTEGER,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX environments_of_account ON environments (account_id);
  `,
  // A device's credential before the present one, until it shows that it has received that.
  'ALTER TABLE devices ADD COLUMN previous_hash TEXT',
  // The signed records by which the account's devices and environments trust each other.
  `
  CREATE TABLE keyring (
    position INTEGER PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    fingerprint TEXT NOT NULL,
    body TEXT NOT NULL,
    signature TEXT NOT NULL,
    UNIQUE (account_id, fingerprint)
  ) STRICT;
  CREATE TABLE keyring_removed (
    account_id TEXT NOT NULL REFERENCES accounts,
    fingerprint TEXT NOT NULL,
    PRIMARY KEY (account_id, fingerprint)
  ) STRICT;
  CREATE TABLE keyring_removals (
    position INTEGER PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    body TEXT NOT NULL,
    signature TEXT NOT NULL
  ) STRICT;
  CREATE INDEX keyring_removals_of_account ON keyring_removals (account_id);
  CREATE TABLE join_requests (
    id TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts,
    device_id TEXT NOT NULL REFERENCES devices,
    environment_id TEXT,
    public_key TEXT NOT NULL,
    label TEXT NOT NULL,
    state TEXT NOT NULL,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX join_requests_of_account ON join_requests (account_id);
  `,
]

/**
 * Opens the database at a path with the tables above. Queries meet two spellings: the tables from
 * identities to providerLinks have camelCase columns, while those from accounts on use snake_case
 * and are read with aliases, such as account_id AS accountId. The connection can be handed to
 * Records, whose turns keep one piece of work from falling into the open transaction of another.
 */
export function openTables(path: string, options?: OpenOptions): Database {
  // FORMAT goes along on every opening, so no caller gets a connection from here without naming
  // the migrations. The options are passed on untouched.
  return openDatabase(path, FORMAT, options)
}
