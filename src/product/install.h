/*
 * Declares the one call that adds the product's parts.
 */
#pragma once

class Features;

void InstallProduct(Features& features);
