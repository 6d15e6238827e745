-- Where goods lie in the shop. The app finds the first one named "产品" by its name.
CREATE TABLE IF NOT EXISTS goodsCategory (
  id INTEGER PRIMARY KEY,
  pid INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  pic TEXT NOT NULL DEFAULT '',
  remark TEXT NOT NULL DEFAULT '',
  paixu INTEGER NOT NULL DEFAULT 0
);

-- Pieces that can still be sold, of one variant or of all together (''). Goods without a row never run out.
CREATE TABLE IF NOT EXISTS stock (
  goodsId INTEGER NOT NULL,
  variant TEXT NOT NULL DEFAULT '',
  pieces INTEGER NOT NULL CHECK (pieces >= 0),
  PRIMARY KEY (goodsId, variant)
) WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS banner (
  id INTEGER PRIMARY KEY,
  type TEXT NOT NULL,
  picUrl TEXT NOT NULL,
  linkUrl TEXT NOT NULL DEFAULT ''
);

CREATE TABLE IF NOT EXISTS subShop (
  id INTEGER PRIMARY KEY,
  name TEXT NOT NULL,
  bossUid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  dateAdd TEXT NOT NULL
);

-- Printed cards; a card is good for one coupon, once.
CREATE TABLE IF NOT EXISTS couponCard (
  number TEXT PRIMARY KEY,
  pwd TEXT NOT NULL,
  name TEXT NOT NULL,
  money INTEGER NOT NULL CHECK (money > 0),
  threshold INTEGER NOT NULL DEFAULT 0,
  usedBy INTEGER
);

-- What people may spend once: `money` and `threshold` in cents. The order that holds it has used it.
CREATE TABLE IF NOT EXISTS coupon (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  money INTEGER NOT NULL CHECK (money > 0),
  threshold INTEGER NOT NULL DEFAULT 0,
  orderId INTEGER REFERENCES shopOrder(id) ON DELETE SET NULL,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS coupon_uid ON coupon (uid, orderId);

-- How often goods were looked at.
CREATE TABLE IF NOT EXISTS goodsCount (
  goodsId INTEGER PRIMARY KEY,
  views INTEGER NOT NULL
);

-- What sells an article, where it is a course.
CREATE TABLE IF NOT EXISTS articleGoods (
  newsId INTEGER PRIMARY KEY REFERENCES article(id) ON DELETE CASCADE,
  goodsId INTEGER NOT NULL
);
