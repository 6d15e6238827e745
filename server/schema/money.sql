-- What each user holds, in whole cents and whole points. Only server/money.ts writes here.
CREATE TABLE IF NOT EXISTS purse (
  uid INTEGER PRIMARY KEY REFERENCES user(id) ON DELETE CASCADE,
  cents INTEGER NOT NULL DEFAULT 0 CHECK (cents >= 0),
  score INTEGER NOT NULL DEFAULT 0 CHECK (score >= 0),
  spentCents INTEGER NOT NULL DEFAULT 0
);
-- Every change ever made to a purse, with what was left after it.
CREATE TABLE IF NOT EXISTS purseLog (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  kind TEXT NOT NULL,
  remark TEXT NOT NULL,
  cents INTEGER NOT NULL,
  score INTEGER NOT NULL,
  centsLeft INTEGER NOT NULL,
  scoreLeft INTEGER NOT NULL,
  once TEXT,
  dateAdd TEXT NOT NULL,
  UNIQUE (uid, once)
);
CREATE INDEX IF NOT EXISTS purseLog_uid ON purseLog (uid, id);

-- Points coupons; a number is good for one user, once.
CREATE TABLE IF NOT EXISTS voucher (
  number TEXT PRIMARY KEY,
  score INTEGER NOT NULL CHECK (score > 0),
  usedBy INTEGER
);
