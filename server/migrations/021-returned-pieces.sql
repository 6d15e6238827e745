-- Pieces of a line that were given back, and what the buyer got for all of them.
ALTER TABLE orderLine ADD COLUMN returned INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shopOrder ADD COLUMN refundedCents INTEGER NOT NULL DEFAULT 0;
UPDATE orderLine SET returned = number
WHERE orderId IN (SELECT id FROM shopOrder WHERE dateRefund IS NOT NULL);
UPDATE shopOrder SET refundedCents = cents WHERE dateRefund IS NOT NULL;
