#pragma once

class Form;
class FormField;

// Binds the colour patch 'Btn1' to the foreground colour. A click on it opens the colour picker.
FormField& BindPaintColor(Form& form);
