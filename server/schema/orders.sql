-- What can be bought. Prices come from here and from nowhere else.
CREATE TABLE IF NOT EXISTS goods (
  id INTEGER PRIMARY KEY,
  categoryId INTEGER NOT NULL DEFAULT 0,
  name TEXT NOT NULL,
  pic TEXT NOT NULL DEFAULT '',
  content TEXT NOT NULL DEFAULT '',
  cents INTEGER NOT NULL DEFAULT 0 CHECK (cents >= 0),
  score INTEGER NOT NULL DEFAULT 0 CHECK (score >= 0),
  -- Points credited when a piece is paid.
  givesScore INTEGER NOT NULL DEFAULT 0,
  -- Sold to each user once, like a book.
  once INTEGER NOT NULL DEFAULT 0,
  dateAdd TEXT NOT NULL
);

-- Order ids are random: the AI relay takes one as the proof that an answer was paid for.
CREATE TABLE IF NOT EXISTS shopOrder (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  -- -1 closed, 0 to be paid, 1 to be shipped, 2 shipped, 3 received, 4 done
  status INTEGER NOT NULL DEFAULT 0,
  cents INTEGER NOT NULL,
  score INTEGER NOT NULL,
  autoDeliver INTEGER NOT NULL,
  remark TEXT NOT NULL,
  -- Receiver and address as they were when the order was made, as JSON text.
  receiver TEXT NOT NULL DEFAULT '{}',
  dateAdd TEXT NOT NULL,
  datePay TEXT,
  -- When the paid AI answer was asked for; each order is good for one.
  dateUsed TEXT,
  -- Written by the shop's staff.
  remarkAdmin TEXT NOT NULL DEFAULT '',
  shipperName TEXT NOT NULL DEFAULT '',
  trackingNumber TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS shopOrder_uid ON shopOrder (uid, status);
CREATE TABLE IF NOT EXISTS orderLine (
  id INTEGER PRIMARY KEY,
  orderId INTEGER NOT NULL REFERENCES shopOrder(id) ON DELETE CASCADE,
  goodsId INTEGER NOT NULL,
  name TEXT NOT NULL,
  pic TEXT NOT NULL,
  number INTEGER NOT NULL CHECK (number > 0),
  cents INTEGER NOT NULL,
  score INTEGER NOT NULL,
  givesScore INTEGER NOT NULL
);
CREATE INDEX IF NOT EXISTS orderLine_order ON orderLine (orderId);
CREATE INDEX IF NOT EXISTS orderLine_goods ON orderLine (goodsId);

-- Money on its way in from outside. Who knows the id may pay it, as with any payment code.
CREATE TABLE IF NOT EXISTS payment (
  id TEXT PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  cents INTEGER NOT NULL CHECK (cents > 0),
  name TEXT NOT NULL,
  -- The order to pay once the money is there.
  orderId INTEGER,
  status INTEGER NOT NULL DEFAULT 0,
  dateAdd TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS address (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  linkMan TEXT NOT NULL DEFAULT '',
  mobile TEXT NOT NULL DEFAULT '',
  isDefault INTEGER NOT NULL DEFAULT 0,
  provinceId INTEGER NOT NULL DEFAULT 0,
  cityId INTEGER NOT NULL DEFAULT 0,
  districtId INTEGER NOT NULL DEFAULT 0,
  streetId INTEGER NOT NULL DEFAULT 0,
  address TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS address_uid ON address (uid);

-- After-sale applications. Nobody decides them here; the user may withdraw one.
CREATE TABLE IF NOT EXISTS refundCase (
  id INTEGER PRIMARY KEY,
  orderId INTEGER NOT NULL REFERENCES shopOrder(id) ON DELETE CASCADE,
  type INTEGER NOT NULL,
  reason TEXT NOT NULL,
  remark TEXT NOT NULL,
  -- Addresses joined by commas.
  pic TEXT NOT NULL,
  isPending INTEGER NOT NULL DEFAULT 1,
  dateAdd TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS refundCase_order ON refundCase (orderId);
