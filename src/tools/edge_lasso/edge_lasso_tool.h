/*
 * Declares the call that adds the edge lasso to the features.
 */
#pragma once

class Features;

void InstallEdgeLasso(Features& features);
