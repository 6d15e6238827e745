-- Chapters and lessons. Who has bought the goods may read them.
CREATE TABLE IF NOT EXISTS readingItem (
  id INTEGER PRIMARY KEY,
  goodsId INTEGER NOT NULL,
  name TEXT NOT NULL,
  -- 'chapter' or 'lesson': callers look for their texts in different fields.
  kind TEXT NOT NULL,
  isFree INTEGER NOT NULL DEFAULT 0,
  content TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS readingItem_goods ON readingItem (goodsId);

-- Free ones are taken before they are read.
CREATE TABLE IF NOT EXISTS readingTaken (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  itemId INTEGER NOT NULL REFERENCES readingItem(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL,
  PRIMARY KEY (uid, itemId)
) WITHOUT ROWID;
