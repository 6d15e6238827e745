-- Lists of everybody's works are led by what the site pins, and read in that order.
DROP INDEX article_pinned;
CREATE INDEX article_pinned ON article
  (categoryId, (CASE WHEN uid IS NULL THEN paixu ELSE 0 END), dateAdd DESC, id DESC, isDraft, organizeId, uid);
