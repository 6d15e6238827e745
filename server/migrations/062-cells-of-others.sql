-- A cell as it stood when whoever wrote it last began to.
ALTER TABLE cell ADD COLUMN before TEXT;
