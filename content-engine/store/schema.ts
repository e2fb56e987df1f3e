/**
 * The tables of a store file. Items, operations, versions and documents are what people wrote;
 * every other table is derived from them and can be made again.
 */

import { foldText } from '@zarvo/basics/fold'
import type { Database, Migration } from '@zarvo/sqlite/database'
import { forgetTexts, indexText } from '../derive/text-index.ts'

/**
 * What a container lists. Queries have to say it in these very words, or SQLite will not use the
 * index that keeps a folder's listing quick however many tasks and comments lie beside its notes.
 */
export const IN_CATALOGUE = `kind IN (
  'folder', 'page', 'file', 'canvas', 'shortcut', 'web-link', 'work-view', 'ruzavure', 'view'
)`

/** What is deleted neither by itself nor with its Desk. */
export const IS_LIVE = `items.deletedAt IS NULL AND NOT EXISTS (
  SELECT 1 FROM items AS desk WHERE desk.id = items.workId AND desk.deletedAt IS NOT NULL
)`

const CONTENT = `
CREATE TABLE meta (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;

CREATE TABLE items (
  position INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  kind TEXT NOT NULL,
  workId TEXT NOT NULL,
  parentId TEXT,
  policyId TEXT NOT NULL,
  policySource TEXT NOT NULL,
  title TEXT NOT NULL,
  revision INTEGER NOT NULL,
  -- The revision of the last change that was more than an update of the item's shared document.
  solid INTEGER NOT NULL,
  createdAt TEXT NOT NULL,
  updatedAt TEXT NOT NULL,
  archivedAt TEXT,
  deletedAt TEXT,
  -- The operation that deleted the item; restoring brings back what went together.
  deletion TEXT,
  -- 1 once nothing of the item is left but this row, which holds its place in the feed.
  erased INTEGER NOT NULL
);
-- The fields that have no column, as JSON. They lie apart, so that moving, filtering and sorting
-- items never touches the documents in them.
CREATE TABLE bodies (
  position INTEGER PRIMARY KEY REFERENCES items (position),
  body TEXT NOT NULL
);
CREATE INDEX items_by_parent ON items (parentId, createdAt, id);
CREATE INDEX items_in_catalogue ON items (parentId, createdAt, id) WHERE ${IN_CATALOGUE};
CREATE INDEX items_by_work ON items (workId, kind);
CREATE INDEX items_by_policy ON items (policyId, policySource);
CREATE INDEX items_by_change ON items (kind, updatedAt);
CREATE INDEX items_in_trash ON items (deletedAt) WHERE deletedAt IS NOT NULL AND erased = 0;

CREATE TABLE operations (
  sequence INTEGER PRIMARY KEY,
  operationId TEXT NOT NULL UNIQUE,
  digest TEXT NOT NULL,
  savedAt TEXT NOT NULL,
  workIds TEXT NOT NULL
);
CREATE TABLE touched (
  sequence INTEGER NOT NULL REFERENCES operations (sequence),
  id TEXT NOT NULL,
  revision INTEGER NOT NULL,
  -- 1 when the operation changed who may see the item.
  access INTEGER NOT NULL,
  PRIMARY KEY (sequence, id)
) WITHOUT ROWID;
CREATE TABLE discarded (operationId TEXT PRIMARY KEY) WITHOUT ROWID;

CREATE TABLE versions (
  id TEXT PRIMARY KEY,
  itemId TEXT NOT NULL REFERENCES items (id) DEFERRABLE INITIALLY DEFERRED,
  number INTEGER NOT NULL,
  digest TEXT NOT NULL,
  mediaType TEXT NOT NULL,
  size INTEGER NOT NULL,
  createdAt TEXT NOT NULL,
  -- 1 when the version came from typing, which makes many that nobody will look for.
  typed INTEGER NOT NULL,
  UNIQUE (itemId, number)
) WITHOUT ROWID;
CREATE INDEX versions_by_digest ON versions (digest);

-- What several people write together, as the library that merges it encodes it.
CREATE TABLE documents (
  itemId TEXT PRIMARY KEY REFERENCES items (id) DEFERRABLE INITIALLY DEFERRED,
  state BLOB NOT NULL
);

CREATE TABLE people (accountId TEXT PRIMARY KEY, person TEXT NOT NULL) WITHOUT ROWID;
`

const DERIVED = `
-- Every text that a search looks through, by the item's position.
CREATE VIRTUAL TABLE search USING fts5 (
  title, text, tokenize = 'trigram remove_diacritics 1'
);
-- Titles without case and accents, for words too short for the index above.
CREATE TABLE titles (position INTEGER PRIMARY KEY, folded TEXT NOT NULL);

-- What lists of tasks show, as JSON, without the descriptions.
CREATE TABLE tasks (position INTEGER PRIMARY KEY, stateId TEXT NOT NULL, facets TEXT NOT NULL);

-- When events are, in milliseconds; days count from midnight in UTC.
CREATE TABLE events (
  position INTEGER PRIMARY KEY,
  allDay INTEGER NOT NULL,
  startsAt INTEGER NOT NULL,
  endsAt INTEGER NOT NULL
);
CREATE INDEX events_by_end ON events (endsAt, startsAt);

-- The tasks and events that are saved occurrences of a series.
CREATE TABLE occurrences (position INTEGER PRIMARY KEY, seriesId TEXT NOT NULL, slot TEXT NOT NULL);
CREATE INDEX occurrences_by_series ON occurrences (seriesId, slot);

-- What the records of bases are filtered and sorted by, as JSON, and beside it their rich texts as
-- plain ones without case and accents.
CREATE TABLE records (position INTEGER PRIMARY KEY, facets TEXT NOT NULL, texts TEXT NOT NULL);

-- Relations, and links that follow from what items say, each under the item that makes it.
CREATE TABLE links (
  position INTEGER NOT NULL,
  id TEXT NOT NULL,
  subject TEXT NOT NULL,
  predicate TEXT NOT NULL,
  object TEXT NOT NULL,
  link TEXT NOT NULL,
  PRIMARY KEY (position, id)
) WITHOUT ROWID;
CREATE INDEX links_by_subject ON links (subject, predicate);
CREATE INDEX links_by_object ON links (object, predicate);
CREATE INDEX links_by_predicate ON links (predicate);
`

/**
 * The texts of versions that came from typing, deflated; all others lie outside, by their digest.
 * The column that this replaces only marked them.
 */
const TYPED = `
ALTER TABLE versions DROP COLUMN typed;
CREATE TABLE typed (
  versionId TEXT PRIMARY KEY REFERENCES versions (id) ON DELETE CASCADE,
  bytes BLOB NOT NULL
);
`

const TEXTS = `
ALTER TABLE search RENAME TO former;
-- What searches look through in each item beside its title, as it was written.
CREATE TABLE texts (position INTEGER PRIMARY KEY, text TEXT NOT NULL);
-- The indexes hold folded texts, and only which items have what.
CREATE VIRTUAL TABLE search USING fts5 (
  title, text, content = '', contentless_delete = 1, tokenize = 'trigram case_sensitive 1'
);
-- The characters of each title and text and its pairs of neighbours, each spelled as a word.
CREATE VIRTUAL TABLE pairs USING fts5 (
  text, content = '', contentless_delete = 1, detail = none, tokenize = 'ascii'
);
INSERT INTO texts (position, text) SELECT rowid, text FROM former;
DROP TABLE former;
DELETE FROM titles;
`

/**
 * Folds all texts anew, and indexes them. When a later format does so again, this step becomes empty:
 * what it calls will then write that format.
 */
function indexTexts(database: Database): void {
  database.exec(`ALTER TABLE texts RENAME TO former;
    CREATE TABLE texts (position INTEGER PRIMARY KEY, text TEXT NOT NULL);`)
  forgetTexts(database)
  const texts = database.iterate<{ position: number; title: string; text: string }>(
    'SELECT position, title, text FROM former JOIN items USING (position)',
  )
  for (const { position, title, text } of texts) indexText(database, position, title, text)
  database.exec('DROP TABLE former')

  const records = database.all<{ position: number; texts: string }>(
    `SELECT position, texts FROM records WHERE texts <> '{}'`,
  )
  for (const { position, texts } of records) {
    const folded = JSON.parse(texts, (_, value) =>
      typeof value === 'string' ? foldText(value) : value,
    )
    const sql = 'UPDATE records SET texts = ? WHERE position = ?'
    database.run(sql, JSON.stringify(folded), position)
  }
}

/**
 * The places in the feed from which other copies of the store read on: of the last change of each item
 * and of who may see it, and of what is large and therefore read only when it changed itself.
 */
const PLACES = `
ALTER TABLE items ADD COLUMN changed INTEGER NOT NULL DEFAULT 0;
ALTER TABLE items ADD COLUMN revealed INTEGER NOT NULL DEFAULT 0;
UPDATE items SET changed = feed.changed, revealed = feed.revealed FROM (
  SELECT id, max(sequence) AS changed, max(sequence * access) AS revealed FROM touched GROUP BY id
) AS feed WHERE feed.id = items.id;
CREATE INDEX items_by_feed ON items (changed, position);

ALTER TABLE versions ADD COLUMN changed INTEGER NOT NULL DEFAULT 0;
UPDATE versions SET changed = items.changed FROM items WHERE items.id = itemId;
CREATE INDEX versions_under_way ON versions (id) WHERE changed = 0;
-- 0 as long as a document says what the item began with, from which any copy makes it alike.
ALTER TABLE documents ADD COLUMN changed INTEGER NOT NULL DEFAULT 0;
UPDATE documents SET changed = items.changed FROM items WHERE items.id = itemId;

-- Names this run of the feed: a copy that a backup brought back begins another one.
INSERT INTO meta (key, value) VALUES ('epoch', lower(hex(randomblob(16))));
`

/** What a copy of a store keeps to follow its origin. */
const FOLLOWING = `
-- The changes made on this device, in their order. Those that the origin has are kept for a while: it
-- may be brought back from a backup.
CREATE TABLE pending (
  place INTEGER PRIMARY KEY AUTOINCREMENT,
  operationId TEXT NOT NULL UNIQUE,
  -- What is sent, as JSON.
  sent TEXT NOT NULL,
  -- The ids of the items that it changed, as JSON.
  items TEXT NOT NULL,
  savedAt TEXT NOT NULL,
  -- The origin's answer, as JSON, and whether what it made of the change has been read.
  answer TEXT,
  isOver INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX pending_now ON pending (place) WHERE isOver = 0;
-- The items that those changed, as the origin last had them; null for what it did not have.
CREATE TABLE confirmed (
  id TEXT PRIMARY KEY,
  item TEXT,
  -- 1 while a store that starts over has not told of the item.
  isUntold INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
-- Changes that the origin refused, by the item that they were meant for.
CREATE TABLE attention (
  itemId TEXT NOT NULL,
  commitId TEXT NOT NULL,
  problem TEXT NOT NULL,
  title TEXT NOT NULL,
  -- The item as the person had left it, and what was sent, as JSON.
  item TEXT,
  commits TEXT NOT NULL,
  PRIMARY KEY (itemId, commitId)
);
-- The bytes that the changes in these tables need.
CREATE TABLE uploads (
  operationId TEXT NOT NULL,
  digest TEXT NOT NULL,
  isThere INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (operationId, digest)
) WITHOUT ROWID;
`

/** Set for what the origin had, before a backup replaced it. */
const SENT_AGAIN = `
ALTER TABLE pending ADD COLUMN isAgain INTEGER NOT NULL DEFAULT 0;
ALTER TABLE attention ADD COLUMN isAgain INTEGER NOT NULL DEFAULT 0;
`

/** By its mark an entry of the feed differs from the same change entered again after a backup came back. */
const MARKS = `
ALTER TABLE operations ADD COLUMN mark TEXT NOT NULL DEFAULT '';
UPDATE meta SET value = json_remove(value, '$.seen') WHERE key = 'progress';
`

export const STORE_MIGRATIONS: readonly Migration[] = [
  CONTENT + DERIVED,
  TYPED,
  TEXTS,
  indexTexts,
  PLACES,
  FOLLOWING,
  SENT_AGAIN,
  MARKS,
]
