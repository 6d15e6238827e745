-- A token ends with the one it was made from: signing out ends what that login made.
ALTER TABLE token ADD COLUMN madeFrom TEXT REFERENCES token(hash) ON DELETE CASCADE;
CREATE INDEX token_madeFrom ON token (madeFrom);

-- A solved picture sends codes to one number.
ALTER TABLE pictureCode ADD COLUMN mobile TEXT;

-- Who asked for a code has tries of their own: others can't use them up.
ALTER TABLE sentCode ADD COLUMN asker TEXT NOT NULL DEFAULT '';
ALTER TABLE sentCode ADD COLUMN othersTries INTEGER NOT NULL DEFAULT 0;
