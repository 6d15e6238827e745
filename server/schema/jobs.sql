-- What the AI makes for people: a picture, a song, somebody's voice. One order pays for one job.
CREATE TABLE IF NOT EXISTS job (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  orderId INTEGER UNIQUE,
  -- What the asking page calls a job that is paid while it is made.
  pageKey TEXT,
  -- 'asleep' until its owner looks, 'waiting', 'working', 'done' or 'failed'
  state TEXT NOT NULL,
  -- Percent
  progress INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL DEFAULT '',
  -- The drafts that stand for its works, joined by commas.
  cmsId TEXT NOT NULL DEFAULT '',
  -- What was asked for and what came of it, as JSON text.
  wish TEXT NOT NULL,
  made TEXT NOT NULL DEFAULT '{}',
  reason TEXT NOT NULL DEFAULT '',
  -- How often it was begun: one that ends the server each time is given up.
  tries INTEGER NOT NULL DEFAULT 0,
  -- Its owner has thrown it away; the order stays answered.
  isDeleted INTEGER NOT NULL DEFAULT 0,
  dateAdd TEXT NOT NULL,
  UNIQUE (uid, pageKey)
);
CREATE INDEX IF NOT EXISTS job_uid ON job (uid, kind, id);
CREATE INDEX IF NOT EXISTS job_state ON job (state, id);
