#pragma once
// How each window opens. One that has to be told something has a line in OPENED_BY_EVENTS, or it opens empty.

#include <set>
#include <string>
#include <vector>

#include "engine/core/Task.h"

void openWindow(const std::string& name);
engine::Task<> openOffer(std::string pack);  // a row of OfferPacks, and whom or what it is for: "HeroBundle,Zoe"

std::vector<std::string> windowNames();   // of those that open by themselves
std::vector<std::string> everyOpening();  // all that openWindow knows
inline const std::set<std::string> PARTS_OF_OTHERS{"BoosterDetailsDialog", "SpecialElementsOverlay"};  // who fill them
