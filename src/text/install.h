/*
 * Lets calling code install text support knowing Features only by name.
 */
#pragma once

class Features;

void InstallText(Features& features);
