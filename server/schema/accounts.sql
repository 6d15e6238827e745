-- Ids have seven digits from the start and are never given twice.
CREATE TABLE IF NOT EXISTS user (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  mobile TEXT UNIQUE,
  email TEXT UNIQUE,
  password TEXT NOT NULL DEFAULT '',
  nick TEXT NOT NULL DEFAULT '',
  avatarUrl TEXT NOT NULL DEFAULT '',
  province TEXT NOT NULL DEFAULT '',
  city TEXT NOT NULL DEFAULT '',
  grade INTEGER NOT NULL DEFAULT 1,
  isSeller INTEGER NOT NULL DEFAULT 0,
  isAdmin INTEGER NOT NULL DEFAULT 0,
  ext TEXT NOT NULL DEFAULT '{}',
  referrer INTEGER NOT NULL DEFAULT 0,
  remark TEXT NOT NULL DEFAULT '',
  dateAdd TEXT NOT NULL
);
INSERT INTO sqlite_sequence (name, seq)
  SELECT 'user', 1000000 WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'user');

-- kind: see TokenKind in access.ts.
CREATE TABLE IF NOT EXISTS token (
  hash TEXT PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  kind TEXT NOT NULL DEFAULT 'login',
  expires TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS token_uid ON token (uid);

CREATE TABLE IF NOT EXISTS organisation (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  remark TEXT NOT NULL DEFAULT '',
  pic TEXT NOT NULL DEFAULT '',
  -- Null when the administrator of the public home group has gone.
  adminUid INTEGER REFERENCES user(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL
);
INSERT INTO sqlite_sequence (name, seq)
  SELECT 'organisation', 2000000
  WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'organisation');

CREATE TABLE IF NOT EXISTS member (
  organizeId INTEGER NOT NULL REFERENCES organisation(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  isAdmin INTEGER NOT NULL DEFAULT 0,
  nick TEXT NOT NULL DEFAULT '',
  dateAdd TEXT NOT NULL,
  PRIMARY KEY (organizeId, uid)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS member_uid ON member (uid);

-- Long-lived keys and invitations stand side by side: each has its own end.
CREATE TABLE IF NOT EXISTS joinKey (
  joinKey TEXT PRIMARY KEY,
  organizeId INTEGER NOT NULL REFERENCES organisation(id) ON DELETE CASCADE,
  minutes INTEGER NOT NULL,
  expires INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS joinKey_organisation ON joinKey (organizeId, minutes, expires);

-- Who was removed, and when in milliseconds: only a key made later lets them return.
CREATE TABLE IF NOT EXISTS removedMember (
  organizeId INTEGER NOT NULL REFERENCES organisation(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  time INTEGER NOT NULL,
  PRIMARY KEY (organizeId, uid)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS removedMember_uid ON removedMember (uid);

CREATE TABLE IF NOT EXISTS organiseNotice (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  organizeId INTEGER NOT NULL REFERENCES organisation(id) ON DELETE CASCADE,
  uid INTEGER NOT NULL,
  title TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL DEFAULT '',
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS organiseNotice_organisation ON organiseNotice (organizeId);

CREATE TABLE IF NOT EXISTS friend (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  friendUid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL,
  PRIMARY KEY (uid, friendUid)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS friend_friendUid ON friend (friendUid);

-- Both sides hold a copy of their own, so that clearing one's messages takes nothing from the other.
CREATE TABLE IF NOT EXISTS message (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  owner INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  other INTEGER NOT NULL,
  uidReceive INTEGER NOT NULL,
  txt TEXT NOT NULL,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS message_conversation ON message (owner, other);

CREATE TABLE IF NOT EXISTS follow (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  followed INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL,
  PRIMARY KEY (uid, followed)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS follow_followed ON follow (followed);

CREATE TABLE IF NOT EXISTS config (
  key TEXT PRIMARY KEY,
  value TEXT NOT NULL
) WITHOUT ROWID;

-- What follows lives for minutes; times are milliseconds.
CREATE TABLE IF NOT EXISTS pictureCode (
  key TEXT PRIMARY KEY,
  text TEXT NOT NULL,
  svg TEXT NOT NULL,
  expires INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS pictureCode_expires ON pictureCode (expires);

CREATE TABLE IF NOT EXISTS sentCode (
  target TEXT PRIMARY KEY,
  code TEXT NOT NULL,
  wrongTries INTEGER NOT NULL DEFAULT 0,
  sent INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS sentCode_sent ON sentCode (sent);

CREATE TABLE IF NOT EXISTS outbox (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  target TEXT NOT NULL,
  text TEXT NOT NULL,
  dateAdd TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS attempt (
  name TEXT PRIMARY KEY,
  count INTEGER NOT NULL,
  until INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS attempt_until ON attempt (until);

CREATE TABLE IF NOT EXISTS wechat (
  openid TEXT PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS wechat_uid ON wechat (uid);

CREATE TABLE IF NOT EXISTS wechatCode (
  code TEXT PRIMARY KEY,
  openid TEXT NOT NULL,
  expires INTEGER NOT NULL
);

-- Records that the second back end keeps for the app's administration pages.
CREATE TABLE IF NOT EXISTS quickJson (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  type TEXT NOT NULL,
  refId TEXT NOT NULL,
  domain TEXT NOT NULL,
  content TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS quickJson_type ON quickJson (type, refId, domain);
