-- A questionnaire whose answer was lost arrives again under the name that its author's phone gave it.
ALTER TABLE entryItem ADD COLUMN once TEXT;
CREATE UNIQUE INDEX entryItem_once ON entryItem (uid, once) WHERE once IS NOT NULL;
