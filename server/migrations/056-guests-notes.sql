-- What helps a guest to write in somebody's document, apart from what helps its author.
CREATE TABLE guestNotes (
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  content TEXT NOT NULL,
  PRIMARY KEY (newsId, uid)
) WITHOUT ROWID;
CREATE INDEX guestNotes_uid ON guestNotes (uid);
