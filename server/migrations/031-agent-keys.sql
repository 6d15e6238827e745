-- Keys of an outside agent platform, whose private part is sealed, and the agents that answer under them.
CREATE TABLE agentKey (
  id INTEGER PRIMARY KEY,
  uid INTEGER NOT NULL REFERENCES user(id) ON DELETE CASCADE,
  phone TEXT NOT NULL,
  realname TEXT NOT NULL,
  appId TEXT NOT NULL,
  keyId TEXT NOT NULL,
  privateKey TEXT NOT NULL,
  dateUpdate TEXT NOT NULL
);
CREATE TABLE agentBot (
  id INTEGER PRIMARY KEY,
  botId TEXT NOT NULL,
  keyId TEXT NOT NULL,
  name TEXT NOT NULL,
  dateUpdate TEXT NOT NULL
);
