-- Numbers that somebody wrote into a text who could open no such document. `isAhead`: there was none yet.
CREATE TABLE plantedName (
  named INTEGER NOT NULL,
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  isAhead INTEGER NOT NULL,
  PRIMARY KEY (named, newsId)
) WITHOUT ROWID;
CREATE INDEX plantedName_news ON plantedName (newsId);

-- Names that open nothing have 0 for `uid`: however many there are, the way back to a document passes none.
DROP INDEX articleName_named;
CREATE INDEX articleName_named ON articleName (named, uid);
CREATE INDEX articleName_news ON articleName (newsId, named, uid);
CREATE INDEX articleName_gone ON articleName (newsId, gone) WHERE gone IS NOT NULL;
