-- Who stored which file; the files themselves lie in the data directory.
CREATE TABLE IF NOT EXISTS storedFile (
  name TEXT PRIMARY KEY,
  uid INTEGER NOT NULL,
  kind TEXT NOT NULL,
  type TEXT NOT NULL,
  size INTEGER NOT NULL,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS storedFile_uid ON storedFile (uid, dateAdd);
