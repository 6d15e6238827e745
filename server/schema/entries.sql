-- What people can hand in an entry to: questionnaires, applications, feedback forms.
CREATE TABLE IF NOT EXISTS entryItem (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  -- Null for the site's own items.
  uid INTEGER REFERENCES user(id) ON DELETE CASCADE,
  categoryId INTEGER NOT NULL DEFAULT 0,
  title TEXT NOT NULL DEFAULT '',
  descript TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL DEFAULT '',
  pics TEXT NOT NULL DEFAULT '[]',
  extJson TEXT NOT NULL DEFAULT '{}',
  status INTEGER NOT NULL DEFAULT 0,
  dateBegin TEXT NOT NULL DEFAULT '',
  dateEnd TEXT NOT NULL DEFAULT '',
  isMemberLimit INTEGER NOT NULL DEFAULT 0,
  limitUserTotal INTEGER NOT NULL DEFAULT 0,
  createTime TEXT NOT NULL
);
INSERT INTO sqlite_sequence (name, seq)
  SELECT 'entryItem', 5000000
  WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'entryItem');
CREATE INDEX IF NOT EXISTS entryItem_category ON entryItem (categoryId);

CREATE TABLE IF NOT EXISTS entry (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  yuyueId INTEGER NOT NULL REFERENCES entryItem(id) ON DELETE CASCADE,
  -- Null for entries handed in without a login.
  uid INTEGER REFERENCES user(id) ON DELETE CASCADE,
  -- 1 waiting, 2 accepted, 3 refused
  status INTEGER NOT NULL DEFAULT 1,
  remark TEXT NOT NULL DEFAULT '',
  extJson TEXT NOT NULL DEFAULT '{}',
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS entry_item ON entry (yuyueId);
CREATE INDEX IF NOT EXISTS entry_uid ON entry (uid);
-- What is addressed to a reviewer bears their id.
CREATE INDEX IF NOT EXISTS entry_remark ON entry (remark);
