/*
 * Declares the one call that hooks projects into the application.
 */
#pragma once

class Features;

void InstallProjects(Features& features);
