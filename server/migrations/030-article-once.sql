-- A name that its author's phone gave an article before it was sent: sent again, it is the same one.
ALTER TABLE article ADD COLUMN once TEXT;
CREATE UNIQUE INDEX article_once ON article (uid, once) WHERE once IS NOT NULL;
