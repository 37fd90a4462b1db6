#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "tools/names/Fields.h"

namespace QV::Meta {

struct PopUpData {       // kept on the device
  std::string playerId;  // the player who saw these pop-ups
  std::string lastReminder;
  std::map<std::string, int32_t> popUpCount;  // how often each was shown
  std::map<std::string, int32_t> popUpNext;   // from which battle on each may be shown again
  FIELDS(playerId, lastReminder, popUpCount, popUpNext)
};

struct OfferPopuperConfigHelper {  // an entry of the schedule for a new player's first offers
  int32_t battle = 0;              // after so many played battles
  std::string pack;
};

}  // namespace QV::Meta
