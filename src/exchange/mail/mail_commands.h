#pragma once

class Features;

// Send by E-mail, and the button of the guided pages that does the same.
void InstallMail(Features& features);
