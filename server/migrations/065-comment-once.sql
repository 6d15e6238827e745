-- A comment whose answer was lost arrives again under the name that its author's phone gave it.
ALTER TABLE comment ADD COLUMN once TEXT;
CREATE UNIQUE INDEX comment_once ON comment (uid, once) WHERE once IS NOT NULL;
