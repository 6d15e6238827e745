-- 1 where people publish for everybody: what they write elsewhere is listed for nobody else.
ALTER TABLE category ADD COLUMN isPublic INTEGER NOT NULL DEFAULT 0;
