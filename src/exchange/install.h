/*
 * Declares the one call that sets up the exchange features.
 */
#pragma once

class Features;

void InstallExchange(Features& features);
