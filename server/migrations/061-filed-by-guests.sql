-- What guests added to an organisation: it is no member's, whatever it is called.
CREATE TABLE filedByGuest (
  newsId INTEGER PRIMARY KEY REFERENCES article(id) ON DELETE CASCADE
);
