-- When a link's key was made, in milliseconds: one from before lets nobody in who was removed since.
ALTER TABLE articleKey ADD COLUMN time INTEGER NOT NULL DEFAULT 0;
