-- Holds what the site vouches for: only its administration writes there.
ALTER TABLE category ADD COLUMN isOfficial INTEGER NOT NULL DEFAULT 0;
