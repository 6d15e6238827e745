-- Films are paid when they are ordered. Those that were to be paid while they are made are ordered anew.
UPDATE job SET state = 'failed', reason = '没有做成，请重新提交'
WHERE kind = 'film' AND orderId IS NULL AND pageKey LIKE 'tap-%' AND state IN ('waiting', 'working');
