-- Albums and check-ins held the keys by which their authors had opened others' documents: whoever read them got
-- in, too. Those authors have long been let in.
UPDATE articleText SET content = withoutKeys(content, keys), extJson = withoutKeys(extJson, keys)
FROM (
  SELECT newsId, json_group_array(joinKey) AS keys FROM (
    SELECT post.id AS newsId, joinKey FROM article AS post JOIN guest ON guest.uid = post.uid
      WHERE post.audio LIKE 'album,%' OR post.title = '打卡'
    UNION
    SELECT post.id, joinKey FROM article AS post JOIN articleName ON articleName.newsId = post.id
        JOIN articleKey ON articleKey.newsId = named AND articleKey.uid <> post.uid
      WHERE post.audio LIKE 'album,%'
  ) GROUP BY newsId
) AS others WHERE others.newsId = articleText.newsId;
