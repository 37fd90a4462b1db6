#pragma once
// For whatever lies in the social screen, which shows the tab that was last looked at: its clan, events or friends.
#include <string>

class Traveller;
bool openSocial(Traveller& player, const std::string& tab);
