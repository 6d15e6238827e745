CREATE TABLE IF NOT EXISTS category (
  id INTEGER PRIMARY KEY,
  pid INTEGER NOT NULL DEFAULT 0,
  tenant TEXT NOT NULL DEFAULT '',
  name TEXT NOT NULL DEFAULT '',
  type TEXT NOT NULL DEFAULT '',
  key TEXT NOT NULL DEFAULT '',
  remark TEXT NOT NULL DEFAULT '',
  pic TEXT NOT NULL DEFAULT '',
  icon TEXT NOT NULL DEFAULT '',
  linkUrl TEXT NOT NULL DEFAULT '',
  keywords TEXT NOT NULL DEFAULT '',
  descript TEXT NOT NULL DEFAULT '',
  paixu INTEGER NOT NULL DEFAULT 0,
  extJson TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS category_pid ON category (pid);

CREATE TABLE IF NOT EXISTS page (
  key INTEGER PRIMARY KEY,
  title TEXT NOT NULL DEFAULT '',
  type TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL
);

-- Ids have seven digits from the start and are never given twice: keywords and temp data name them.
-- An article without uid belongs to the site.
CREATE TABLE IF NOT EXISTS article (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uid INTEGER REFERENCES user(id) ON DELETE CASCADE,
  categoryId INTEGER NOT NULL DEFAULT 0,
  isDraft INTEGER NOT NULL DEFAULT 0,
  organizeId INTEGER NOT NULL DEFAULT 0,
  organizeEditable INTEGER NOT NULL DEFAULT 0,
  isRecommend INTEGER NOT NULL DEFAULT 0,
  paixu INTEGER NOT NULL DEFAULT 0,
  status2 INTEGER NOT NULL DEFAULT 0,
  signType INTEGER NOT NULL DEFAULT 0,
  numberExt1 INTEGER NOT NULL DEFAULT 0,
  numberExt2 INTEGER NOT NULL DEFAULT 0,
  dateAdd TEXT NOT NULL,
  dateUpdate TEXT NOT NULL,
  title TEXT NOT NULL DEFAULT '',
  descript TEXT NOT NULL DEFAULT '',
  keywords TEXT NOT NULL DEFAULT '',
  tags TEXT NOT NULL DEFAULT '',
  audio TEXT NOT NULL DEFAULT '',
  video TEXT NOT NULL DEFAULT '',
  videoId TEXT NOT NULL DEFAULT '',
  pic TEXT NOT NULL DEFAULT '',
  author TEXT NOT NULL DEFAULT '',
  address TEXT NOT NULL DEFAULT '',
  income TEXT NOT NULL DEFAULT '',
  pics TEXT NOT NULL DEFAULT '[]'
);
INSERT INTO sqlite_sequence (name, seq)
  SELECT 'article', 3900000 WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'article');
-- Whose and where comes last in some, so that the matches of a list are counted in the index alone.
CREATE INDEX IF NOT EXISTS article_uid ON article (uid, dateAdd);
CREATE INDEX IF NOT EXISTS article_marker ON article (uid, descript, dateAdd);
CREATE INDEX IF NOT EXISTS article_uid_category ON article (uid, categoryId, dateAdd);
CREATE INDEX IF NOT EXISTS article_category
  ON article (categoryId, dateAdd, isDraft, organizeId, uid);
CREATE INDEX IF NOT EXISTS article_pinned
  ON article (categoryId, paixu, dateAdd DESC, id DESC, isDraft, organizeId, uid);
CREATE INDEX IF NOT EXISTS article_title ON article (categoryId, title);
CREATE INDEX IF NOT EXISTS article_date ON article (dateAdd, isDraft, organizeId, uid);
CREATE INDEX IF NOT EXISTS article_organisation ON article (organizeId, dateAdd) WHERE organizeId > 0;

-- The long texts lie apart: lists read past none of them, and a star doesn't write them again.
CREATE TABLE IF NOT EXISTS articleText (
  newsId INTEGER PRIMARY KEY REFERENCES article(id) ON DELETE CASCADE,
  extJson TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL DEFAULT ''
);

CREATE TABLE IF NOT EXISTS articleCount (
  newsId INTEGER PRIMARY KEY REFERENCES article(id) ON DELETE CASCADE,
  views INTEGER NOT NULL DEFAULT 0,
  commentNumber INTEGER NOT NULL DEFAULT 0,
  usefulNumber INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE IF NOT EXISTS articleLike (
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  PRIMARY KEY (newsId, uid)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS articleLike_uid ON articleLike (uid);

CREATE TABLE IF NOT EXISTS articleFavourite (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL,
  UNIQUE (uid, newsId)
);
CREATE INDEX IF NOT EXISTS articleFavourite_news ON articleFavourite (newsId);

-- One versioned value of an article: a cell of a sheet, a message of an inbox.
CREATE TABLE IF NOT EXISTS cell (
  id INTEGER PRIMARY KEY,
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  k TEXT NOT NULL,
  version INTEGER NOT NULL DEFAULT 1,
  uidLast INTEGER NOT NULL,
  dateUpdate TEXT NOT NULL,
  content TEXT NOT NULL,
  UNIQUE (newsId, k)
);
CREATE INDEX IF NOT EXISTS cell_changed ON cell (newsId, dateUpdate);

CREATE TABLE IF NOT EXISTS jsonRecord (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  type TEXT NOT NULL DEFAULT '',
  refId TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL,
  dateUpdate TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS jsonRecord_kind ON jsonRecord (uid, type, refId);

CREATE TABLE IF NOT EXISTS tempData (
  key TEXT PRIMARY KEY,
  newsId INTEGER REFERENCES article(id) ON DELETE CASCADE,
  expires TEXT NOT NULL,
  content TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS tempData_news ON tempData (newsId);
CREATE INDEX IF NOT EXISTS tempData_expires ON tempData (expires);

CREATE TABLE IF NOT EXISTS comment (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  newsId INTEGER NOT NULL REFERENCES article(id) ON DELETE CASCADE,
  pid INTEGER NOT NULL DEFAULT 0,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  content TEXT NOT NULL,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS comment_news ON comment (newsId);
CREATE INDEX IF NOT EXISTS comment_uid ON comment (uid);

CREATE TABLE IF NOT EXISTS bannedWord (word TEXT PRIMARY KEY) WITHOUT ROWID;

-- The rows as the content files last gave them, so that what was changed here since stays.
CREATE TABLE IF NOT EXISTS contentRow (
  place TEXT NOT NULL,
  id TEXT NOT NULL,
  hash TEXT NOT NULL,
  PRIMARY KEY (place, id)
) WITHOUT ROWID;
