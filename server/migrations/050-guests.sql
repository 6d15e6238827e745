-- Keys that open one document to whoever has them, as long as the person they were made for may open it.
CREATE TABLE articleKey (
  joinKey TEXT NOT NULL,
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  PRIMARY KEY (joinKey, newsId)
) WITHOUT ROWID;
CREATE INDEX articleKey_news ON articleKey (newsId, uid);
CREATE INDEX articleKey_uid ON articleKey (uid);

-- Who came by such a key.
CREATE TABLE guest (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  newsId INTEGER NOT NULL,
  joinKey TEXT NOT NULL,
  PRIMARY KEY (uid, newsId, joinKey),
  FOREIGN KEY (joinKey, newsId) REFERENCES articleKey (joinKey, newsId) ON DELETE CASCADE
) WITHOUT ROWID;
CREATE INDEX guest_key ON guest (joinKey, newsId);

-- What the texts of an article lead to. `uid` wrote it first, `placedBy` wrote it here; `gone` is when it was
-- taken out by somebody who may not open it themselves.
CREATE TABLE articleName (
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  place TEXT NOT NULL,
  named INTEGER NOT NULL,
  uid INTEGER NOT NULL,
  placedBy INTEGER NOT NULL,
  gone INTEGER,
  PRIMARY KEY (newsId, place, named)
) WITHOUT ROWID;
CREATE INDEX articleName_named ON articleName (named, newsId);
CREATE INDEX articleName_writer ON articleName (newsId, placedBy);

INSERT INTO articleName (newsId, place, named, uid, placedBy)
  SELECT article.id, 'content', value, uid, uid
  FROM article JOIN articleText ON newsId = article.id, json_each(namesIn(content)) WHERE uid IS NOT NULL
  UNION ALL
  SELECT newsId, 'cell ' || k, value, uidLast, uidLast FROM cell, json_each(namesIn(content))
  WHERE NOT isGone(content);
-- An evening names its turns and its documents in fields of its own.
INSERT INTO articleName (newsId, place, named, uid, placedBy)
  SELECT article.id, 'fields', value, uid, uid
  FROM article, json_each(idsIn(keywords || '|' || audio || '|' || tags))
  WHERE categoryId = 181657 AND uid IS NOT NULL;

-- Whoever joined by a shared link was no colleague: in somebody's own organisation all others, in a company
-- those who only read.
CREATE TEMP TABLE reader AS
  SELECT organizeId, member.uid FROM member JOIN organisation ON id = organizeId
  WHERE organizeId <> 885 AND member.uid IS NOT adminUid
    AND (organisation.remark = '' AND name GLOB '[0-9][0-9][0-9][0-9][0-9][0-9][0-9]*'
      OR isReader = 1 AND isAdmin = 0);

-- They keep what they were sent: documents that they filed among their records with the link, plays that
-- they joined, and evenings in which they had a turn.
CREATE TEMP TABLE found AS
  SELECT reader.uid, named.id AS newsId, joinKey.joinKey
  FROM reader JOIN article AS record ON record.uid = reader.uid AND record.title LIKE '%【参与】'
    JOIN joinKey ON joinKey.organizeId = reader.organizeId AND instr(record.audio, joinKey.joinKey) > 0,
    json_each(namesIn(replace(record.audio, '%3D', '='))) AS link
    JOIN article AS named ON named.id = link.value AND named.organizeId = reader.organizeId
  UNION
  SELECT reader.uid, play.id, joinKey.joinKey
  FROM reader JOIN article AS record ON record.uid = reader.uid
      AND (record.categoryId = 184611 AND record.title LIKE '%【参与】' OR record.categoryId = 181707)
    JOIN article AS play ON play.id = CAST(record.keywords AS INTEGER)
      AND play.organizeId = reader.organizeId
      AND play.categoryId = iif(record.categoryId = 181707, 181657, 184611)
    JOIN joinKey ON joinKey.organizeId = reader.organizeId AND minutes > 10080;

INSERT INTO articleKey (joinKey, newsId, uid)
  SELECT DISTINCT joinKey, newsId, article.uid FROM found JOIN article ON id = newsId
  WHERE article.uid IS NOT NULL;
INSERT INTO guest (uid, newsId, joinKey)
  SELECT found.uid, newsId, joinKey FROM found JOIN articleKey USING (joinKey, newsId);

DELETE FROM member WHERE EXISTS
  (SELECT 1 FROM reader WHERE reader.organizeId = member.organizeId AND reader.uid = member.uid);
DROP TABLE temp.found;
DROP TABLE temp.reader;
ALTER TABLE member DROP COLUMN isReader;

-- The home group's key, which everybody has, opens the talks from before.
INSERT INTO articleKey (joinKey, newsId, uid)
  SELECT '8850417263509281', id, uid FROM article WHERE organizeId = 885 AND uid IS NOT NULL;

-- An inbox is that of the person it is named after, whoever made it.
UPDATE article SET uid = CAST(title AS INTEGER)
  WHERE categoryId = 199310 AND title IN (SELECT CAST(id AS TEXT) FROM user);
