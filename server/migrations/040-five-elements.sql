-- Tests of the five elements: whoever has the id reads the name and the birthday.
CREATE TABLE elementTest (
  id TEXT PRIMARY KEY,
  nickname TEXT NOT NULL,
  birthday TEXT NOT NULL,
  dateAdd TEXT NOT NULL
) WITHOUT ROWID;
