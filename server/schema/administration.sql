-- Who uses the administration beside the site's own administrators. Their role says for what.
CREATE TABLE IF NOT EXISTS staff (
  uid INTEGER PRIMARY KEY REFERENCES user(id) ON DELETE CASCADE,
  roleId INTEGER NOT NULL,
  username TEXT NOT NULL DEFAULT '',
  realname TEXT NOT NULL DEFAULT '',
  dateAdd TEXT NOT NULL
);
