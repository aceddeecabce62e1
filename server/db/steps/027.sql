-- What a company is called is typed once, for its shop. The demonstration had typed its own name twice more.
DELETE FROM company WHERE name = 'merchant_name' AND info = '恒兴日用百货';
DELETE FROM setting WHERE name = 'company_name' AND info = '恒兴日用百货';

-- A letterhead leaves open what the shop says anyway. Its screen posted the demonstration's name along with any remark.
ALTER TABLE letterhead RENAME TO full_letterhead;
CREATE TABLE letterhead (
  merchant INTEGER PRIMARY KEY,
  name TEXT,
  "add" TEXT,
  data TEXT NOT NULL
);
INSERT INTO letterhead (merchant, name, "add", data)
  SELECT own.merchant, nullif(nullif(own.name, shop.name), '恒兴日用百货'),
    nullif(nullif(own."add", shop."add"), '杭州市拱墅区祥园路28号'), own.data
  FROM full_letterhead own LEFT JOIN merchant shop ON shop.id = own.merchant;
DROP TABLE full_letterhead;
