-- Ways of thinking that people made and handed in: somebody looks at them before all can use them.
CREATE TABLE toolProposal (
  id INTEGER PRIMARY KEY,
  dateAdd TEXT NOT NULL,
  toolName TEXT NOT NULL,
  toolCate TEXT NOT NULL,
  type TEXT NOT NULL,
  helpContent TEXT NOT NULL,
  toolData TEXT NOT NULL
);
