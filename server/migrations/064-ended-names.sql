-- What is left to change when a name is taken out of a document for good.
CREATE INDEX articleName_copied ON articleName (newsId, named) WHERE uid > 0 AND uid <> placedBy;
CREATE INDEX articleName_cut ON articleName (newsId, named) WHERE uid > 0 AND gone IS NOT NULL;
