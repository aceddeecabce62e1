-- What the print templates say of the company is what its settings say. Papers go on saying what they said: a letterhead
-- of their own becomes the settings, and so does the name of the shop where the company had none.
INSERT OR REPLACE INTO setting (name, info)
  SELECT word.key, word.value FROM company, json_each(company.info) word
  WHERE company.name = 'template_head' AND word.key IN ('company_name', 'company_tel', 'company_add', 'company_zy');
DELETE FROM company WHERE name = 'template_head';
INSERT OR REPLACE INTO setting (name, info)
  SELECT 'company_name', info FROM company WHERE name = 'merchant_name' AND info <> ''
    AND NOT EXISTS (SELECT 1 FROM setting WHERE name = 'company_name' AND info <> '');
