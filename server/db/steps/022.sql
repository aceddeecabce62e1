-- A bill that is deleted gives its place free: a price then changed must not slip before one that was kept earlier.
DROP TRIGGER goods_buy_changed;
DROP TRIGGER item_buy_gone;
DROP TRIGGER item_buy_given;
CREATE TRIGGER goods_buy_changed AFTER UPDATE OF buy ON goods
  WHEN old.buy <> new.buy AND EXISTS (SELECT 1 FROM book_stock WHERE goods = old.id)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT old.id, '',
    max(ifnull((SELECT max(place) FROM bill), 0), ifnull((SELECT max(until) FROM former_buy), 0)),
    old.buy;
END;
CREATE TRIGGER item_buy_gone AFTER DELETE ON goods_price
  WHEN old.slot = 0 AND old.item <> '' AND EXISTS (SELECT 1 FROM book_stock WHERE goods = old.goods)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT old.goods, old.item,
    max(ifnull((SELECT max(place) FROM bill), 0), ifnull((SELECT max(until) FROM former_buy), 0)),
    old.buy;
END;
CREATE TRIGGER item_buy_given AFTER INSERT ON goods_price
  WHEN new.slot = 0 AND new.item <> '' AND EXISTS (SELECT 1 FROM book_stock WHERE goods = new.goods)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT new.goods, new.item,
    max(ifnull((SELECT max(place) FROM bill), 0), ifnull((SELECT max(until) FROM former_buy), 0)),
    0;
END;
