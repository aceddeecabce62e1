-- What a goods cost to buy up to some bill's place, where it was changed later: what was sold before it came is valued
-- by it, and no new price values it anew.
CREATE TABLE former_buy (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  item TEXT NOT NULL,
  until INTEGER NOT NULL,
  buy AMOUNT_INT NOT NULL,
  PRIMARY KEY (goods, item, until)
) WITHOUT ROWID;
CREATE INDEX former_buy_until ON former_buy (until);
CREATE TRIGGER goods_buy_changed AFTER UPDATE OF buy ON goods
  WHEN old.buy <> new.buy AND EXISTS (SELECT 1 FROM book_stock WHERE goods = old.id)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT old.id, '', ifnull(max(place), 0), old.buy FROM bill;
END;
CREATE TRIGGER item_buy_gone AFTER DELETE ON goods_price
  WHEN old.slot = 0 AND old.item <> '' AND EXISTS (SELECT 1 FROM book_stock WHERE goods = old.goods)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT old.goods, old.item, ifnull(max(place), 0), old.buy FROM bill;
END;
CREATE TRIGGER item_buy_given AFTER INSERT ON goods_price
  WHEN new.slot = 0 AND new.item <> '' AND EXISTS (SELECT 1 FROM book_stock WHERE goods = new.goods)
BEGIN
  INSERT OR IGNORE INTO former_buy SELECT new.goods, new.item, ifnull(max(place), 0), 0 FROM bill;
END;
