-- One name everywhere for what customers pay in.
UPDATE number_rule SET name = '储值单' WHERE module = 'CZD';
