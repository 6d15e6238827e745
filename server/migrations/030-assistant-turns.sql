-- What people asked the assistants of the flow workspace and what those answered; the phone names a turn.
CREATE TABLE assistantTurn (
  id TEXT NOT NULL,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  conversation TEXT NOT NULL,
  question TEXT NOT NULL,
  answer TEXT NOT NULL,
  tokens INTEGER NOT NULL,
  isShort INTEGER NOT NULL DEFAULT 0,
  dateAdd TEXT NOT NULL,
  PRIMARY KEY (uid, id)
);
CREATE INDEX assistantTurn_conversation ON assistantTurn (uid, conversation);
