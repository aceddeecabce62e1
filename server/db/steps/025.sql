-- The tax that buying prices included up to some bill's place, in percent, where it was changed later: it belongs to the
-- prices of former_buy. Until now goods that were sold before they came were valued with it, and stay so.
CREATE TABLE former_buying_tax (
  until INTEGER PRIMARY KEY,
  rate TEXT NOT NULL
);
INSERT INTO former_buying_tax (until, rate)
  SELECT max(ifnull((SELECT max(place) FROM bill), 0), ifnull((SELECT max(until) FROM former_buy), 0)), '0';
