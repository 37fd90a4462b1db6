#pragma once
// Opens the social screen at this tab: Clan, Events or Friends. By itself it shows the one that was open last.
#include <string>

class Traveller;
bool openSocial(Traveller& player, const std::string& tab);
