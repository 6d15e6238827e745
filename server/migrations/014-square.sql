-- Posts to the makers are for them and their author, also by their address.
ALTER TABLE category ADD COLUMN isBoard INTEGER NOT NULL DEFAULT 0;
-- Of a root of the catalogue: its second field is the colour of the headings.
ALTER TABLE category ADD COLUMN link TEXT NOT NULL DEFAULT '';

-- A thread is read from its newest comment on, each with its replies.
CREATE INDEX comment_thread ON comment (newsId, pid, id);
DROP INDEX comment_news;
