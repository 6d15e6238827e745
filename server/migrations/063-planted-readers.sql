-- Who has read a text with guessed numbers, which they may copy from there, even when it is gone by then.
CREATE TABLE plantedReader (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  newsId INTEGER NOT NULL,
  PRIMARY KEY (uid, newsId)
) WITHOUT ROWID;

ALTER TABLE plantedName RENAME TO oldPlantedName;
CREATE TABLE plantedName (
  named INTEGER NOT NULL,
  newsId INTEGER NOT NULL,
  isAhead INTEGER NOT NULL,
  PRIMARY KEY (named, newsId)
) WITHOUT ROWID;
INSERT INTO plantedName SELECT named, newsId, isAhead FROM oldPlantedName;
DROP TABLE oldPlantedName;
CREATE INDEX plantedName_news ON plantedName (newsId);
