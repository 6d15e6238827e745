-- All that somebody was told comes as one list, newest first.
CREATE INDEX message_received ON message (owner, dateAdd, id) WHERE uidReceive = owner;
