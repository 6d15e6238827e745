-- Strangers once handed in lists that lie in each other without end: no answer that holds one can be written.
UPDATE entry SET extJson = '{}' WHERE NOT json_valid(extJson);
