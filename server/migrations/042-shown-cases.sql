-- The documents that an application shows its reviewer, by the id in their link, plain or scrambled: whether
-- somebody may read one is a look into this table.
CREATE TABLE shownCase (
  link TEXT NOT NULL,
  entryId INTEGER NOT NULL REFERENCES entry(id) ON DELETE CASCADE,
  PRIMARY KEY (link, entryId)
) WITHOUT ROWID;
CREATE INDEX shownCase_entry ON shownCase (entryId);

-- Links stand in one text, with commas between them.
CREATE VIEW caseOfEntry AS
  SELECT substr(rest, 1, instr(rest || '&', '&') - 1) AS link, entryId
  FROM (
    SELECT entry.id AS entryId, substr(value, instr(value, '&id=') + 4) AS rest
    FROM entry, json_each(
      '[' || replace(json_quote(replace(extJson ->> '$.案例', '?', '&')), ',', '","') || ']'
    )
    WHERE instr(value, '&id=') > 0
  );
INSERT OR IGNORE INTO shownCase SELECT * FROM caseOfEntry;
CREATE TRIGGER entry_cases AFTER INSERT ON entry BEGIN
  INSERT OR IGNORE INTO shownCase SELECT * FROM caseOfEntry WHERE entryId = new.id;
END;
