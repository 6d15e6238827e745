-- Counts the writes of an article, so that nobody writes over what they haven't seen.
ALTER TABLE article ADD COLUMN revision INTEGER NOT NULL DEFAULT 1;
