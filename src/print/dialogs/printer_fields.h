#pragma once

class Form;
struct PrinterChoice;

// Printer, paper and orientation, which the print dialog and Page Set-up both have.
void BindPrinterFields(Form& form, PrinterChoice& choice);
// After `choice` was changed from outside.
void RefillPapers(Form& form, const PrinterChoice& choice);
