-- Who made a goods while reading an order may complete it, without the right to change any other.
ALTER TABLE goods ADD COLUMN maker INTEGER REFERENCES user;
