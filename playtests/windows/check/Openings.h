#pragma once
// How each window opens. A window that needs something to show has a line in OPENED_BY_EVENTS; any other opens empty.

#include <set>
#include <string>
#include <vector>

#include "engine/core/Task.h"

void openWindow(const std::string& name);
engine::Task<> openOffer(std::string pack);  // a row of OfferPacks, and whom or what it is for: "HeroBundle,Zoe"

std::vector<std::string> windowNames();   // of all windows that can open alone
std::vector<std::string> everyOpening();  // windowNames(), and further names that openWindow takes, like "Veteran"
// Windows that can't open alone, as other windows fill them.
inline const std::set<std::string> PARTS_OF_OTHERS{"BoosterDetailsDialog", "SpecialElementsOverlay"};
