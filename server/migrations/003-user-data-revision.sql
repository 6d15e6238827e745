-- Two phones that change one list of the user's, or one of their settings, both keep their change.
ALTER TABLE jsonRecord ADD COLUMN revision INTEGER NOT NULL DEFAULT 1;
ALTER TABLE user ADD COLUMN extRevision INTEGER NOT NULL DEFAULT 1;
