-- Whoever left by themselves is noted, too: links from before open nothing to them either, but invitations do.
ALTER TABLE removedMember ADD COLUMN isLeaver INTEGER NOT NULL DEFAULT 0;
