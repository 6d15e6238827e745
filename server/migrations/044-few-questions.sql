-- How many questions an order has sent to the model before an answer began.
ALTER TABLE shopOrder ADD COLUMN questions INTEGER NOT NULL DEFAULT 0;
