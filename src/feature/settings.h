/*
 * Declares one free function, without arguments or result.
 */
#pragma once

void OfferSettingsView();
