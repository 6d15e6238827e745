-- Messages are found by the friends who wrote them, and each friend by the newest of theirs.
DROP INDEX message_received;
CREATE INDEX message_received ON message (owner, other, dateAdd) WHERE uidReceive = owner;

-- What somebody wrote whose account is gone stays on the reader's own side.
UPDATE message SET other = owner WHERE other NOT IN (SELECT id FROM user);
INSERT OR IGNORE INTO friend (uid, friendUid, dateAdd)
  SELECT owner, other, min(dateAdd) FROM message GROUP BY owner, other;
