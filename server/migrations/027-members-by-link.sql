-- Whoever only opened a shared link reads along, and didn't ask to be a colleague.
ALTER TABLE member ADD COLUMN isReader INTEGER NOT NULL DEFAULT 0;
