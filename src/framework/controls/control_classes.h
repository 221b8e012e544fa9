#pragma once

// Lets view resources name the classes of this folder.
void RegisterControlClasses();
