-- Variants, pictures, delivery and the rest that goods are shown with, as JSON text.
ALTER TABLE goods ADD COLUMN details TEXT NOT NULL DEFAULT '';

ALTER TABLE orderLine ADD COLUMN variant TEXT NOT NULL DEFAULT '';
-- The variant in words.
ALTER TABLE orderLine ADD COLUMN property TEXT NOT NULL DEFAULT '';
-- Who gets the reward for this line, and how much of it.
ALTER TABLE orderLine ADD COLUMN inviter INTEGER;
ALTER TABLE orderLine ADD COLUMN reward INTEGER NOT NULL DEFAULT 0;

-- What the price is made of; `cents` is what is paid.
ALTER TABLE shopOrder ADD COLUMN goodsCents INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shopOrder ADD COLUMN freightCents INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shopOrder ADD COLUMN couponCents INTEGER NOT NULL DEFAULT 0;
-- Whose goods these are: 0 the shop's own, 3 and 5 of suppliers.
ALTER TABLE shopOrder ADD COLUMN type INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shopOrder ADD COLUMN isDelivered INTEGER NOT NULL DEFAULT 0;
-- One opened order page makes one order: what it calls itself, and what it asked for.
ALTER TABLE shopOrder ADD COLUMN pageKey TEXT;
ALTER TABLE shopOrder ADD COLUMN wish TEXT NOT NULL DEFAULT '';
ALTER TABLE shopOrder ADD COLUMN dateShip TEXT;
ALTER TABLE shopOrder ADD COLUMN dateReceive TEXT;
ALTER TABLE shopOrder ADD COLUMN dateRefund TEXT;
CREATE UNIQUE INDEX shopOrder_pageKey ON shopOrder (uid, pageKey);
UPDATE shopOrder SET goodsCents = cents, isDelivered = receiver <> '{}';
-- Points and books are there once they are paid; nobody ships them.
UPDATE shopOrder SET status = 4 WHERE status IN (1, 2, 3) AND isDelivered = 0;

-- 'open', 'withdrawn', 'refunded', 'exchanged' or 'refused'
ALTER TABLE refundCase ADD COLUMN state TEXT NOT NULL DEFAULT 'open';
-- What only suppliers ask for, as JSON text.
ALTER TABLE refundCase ADD COLUMN more TEXT NOT NULL DEFAULT '{}';
UPDATE refundCase SET state = 'withdrawn' WHERE isPending = 0;
ALTER TABLE refundCase DROP COLUMN isPending;
CREATE UNIQUE INDEX refundCase_open ON refundCase (orderId) WHERE state = 'open';

-- A reward that was spent before its order was given back leaves a purse below zero.
CREATE TABLE newPurse (
  uid INTEGER PRIMARY KEY REFERENCES user(id) ON DELETE CASCADE,
  cents INTEGER NOT NULL DEFAULT 0,
  score INTEGER NOT NULL DEFAULT 0 CHECK (score >= 0),
  spentCents INTEGER NOT NULL DEFAULT 0
);
INSERT INTO newPurse SELECT uid, cents, score, spentCents FROM purse;
DROP TABLE purse;
ALTER TABLE newPurse RENAME TO purse;

-- The log tells answers of the AI from other things bought with points.
UPDATE purseLog SET kind = 'answer' WHERE kind = 'order' AND score < 0 AND remark = 'AI回答一次';
