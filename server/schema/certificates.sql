CREATE TABLE IF NOT EXISTS certificate (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  certName TEXT NOT NULL,
  certNo TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  idcard TEXT NOT NULL DEFAULT '',
  -- Its holder.
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  -- Who issued it, and the article that vouches for them.
  issuer INTEGER NOT NULL,
  prize INTEGER NOT NULL,
  -- The page of kinds and the line there, for its picture.
  cover INTEGER NOT NULL,
  speciality INTEGER NOT NULL DEFAULT 0,
  type TEXT NOT NULL DEFAULT '',
  -- The accepted application: it gets one certificate, however often it is accepted.
  entryId INTEGER UNIQUE,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS certificate_uid ON certificate (uid);
CREATE INDEX IF NOT EXISTS certificate_name ON certificate (certName, id);
