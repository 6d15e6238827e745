-- Where accounts have signed in: others' guesses never lock them out there.
CREATE TABLE knownAddress (
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  address TEXT NOT NULL,
  PRIMARY KEY (uid, address)
) WITHOUT ROWID;
-- Wrong codes from there.
ALTER TABLE sentCode ADD COLUMN ownTries INTEGER NOT NULL DEFAULT 0;

-- The address that an entry came from: each has its share of the list.
ALTER TABLE entry ADD COLUMN sender TEXT NOT NULL DEFAULT '';
CREATE INDEX entry_sender ON entry (sender, yuyueId);

-- Orders that nobody pays don't slow down those who look at their goods.
ALTER TABLE orderLine ADD COLUMN isPaid INTEGER NOT NULL DEFAULT 0;
UPDATE orderLine SET isPaid = 1 WHERE orderId IN (SELECT id FROM shopOrder WHERE status > 0);
CREATE INDEX orderLine_paid ON orderLine (goodsId) WHERE isPaid = 1;
