-- An entry whose answer was lost arrives again under the name that its author's phone gave it.
ALTER TABLE entry ADD COLUMN once TEXT;
CREATE UNIQUE INDEX entry_once ON entry (yuyueId, once) WHERE once IS NOT NULL;
