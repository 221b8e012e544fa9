#pragma once

// Makes the framework's views, windows, controls and dialogs known to the resources by their names.
void RegisterFrameworkClasses();
