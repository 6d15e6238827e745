-- Some drawings take a phone forever: they are downloads, and no page shows them.
UPDATE storedFile SET type = 'application/octet-stream' WHERE type = 'image/svg+xml';
