-- Whoever was removed may delete their account and come back under another one: who they were stays noted.
ALTER TABLE removedMember RENAME TO oldRemovedMember;
CREATE TABLE removedMember (
  organizeId INTEGER NOT NULL REFERENCES organisation(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL,
  time INTEGER NOT NULL,
  PRIMARY KEY (organizeId, uid)
) WITHOUT ROWID;
INSERT INTO removedMember SELECT organizeId, uid, time FROM oldRemovedMember;
DROP TABLE oldRemovedMember;
