-- Long lists are sorted by the sound of their names.
ALTER TABLE goods ADD COLUMN sound TEXT NOT NULL DEFAULT '';
ALTER TABLE customer ADD COLUMN sound TEXT NOT NULL DEFAULT '';
ALTER TABLE supplier ADD COLUMN sound TEXT NOT NULL DEFAULT '';
UPDATE goods SET sound = sound(name);
UPDATE customer SET sound = sound(name);
UPDATE supplier SET sound = sound(name);
CREATE INDEX goods_sound ON goods (sound);
CREATE INDEX customer_sound ON customer (sound);
CREATE INDEX supplier_sound ON supplier (sound);
