-- Leads to the largest lines of all bills without sorting them.
CREATE INDEX bill_line_total ON bill_line (total, bill);
