-- Invitations end with a removal, from now on at once.
UPDATE joinKey SET expires = min(expires, unixepoch() * 1000)
  WHERE minutes <= 10080 AND expires - minutes * 60000 <=
    (SELECT max(time) FROM removedMember WHERE removedMember.organizeId = joinKey.organizeId);
