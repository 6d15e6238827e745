-- What of a line's reward its receiver has: it was given with the payment, and may be spent by now.
ALTER TABLE orderLine ADD COLUMN rewarded INTEGER NOT NULL DEFAULT 0;
UPDATE orderLine SET rewarded = round(reward * (number - returned) / number)
WHERE reward > 0 AND inviter IN (SELECT id FROM user)
  AND orderId IN (SELECT id FROM shopOrder WHERE status > 0 AND dateRefund IS NULL);

-- Parcels that have come, by the day until which they can be returned.
CREATE INDEX shopOrder_received ON shopOrder (dateReceive) WHERE status = 3;
