/*
 * Fits a bot's seat to the hero it must play, correcting the ability first and then the skin, and
 * describes the seat as text for logs.
 */
#include "game/heroes/roster/BotForGame.h"

#include "framework/content/config/ContentLog.h"

void BotForGame::ValidAbility(PlayerAbility botAbility, const std::vector<uint8_t>& validSkins, RandomSession& random) {
  if (botAbility != ability) {
    contentlog::error("DIFFERENT BOT ABILITY " + botName + " have " + std::string(nameOf(ability)) + " and expected " +
                      std::string(nameOf(botAbility)));
    ability = botAbility;
  }
  // An empty list means that there is nothing to check against, so the skin stays. A random number
  // is drawn only when a skin is really replaced, so a valid bot doesn't advance the session.
  if (validSkins.empty() || std::find(validSkins.begin(), validSkins.end(), skinVariant) != validSkins.end()) return;
  contentlog::error("Reseting skin for " + botName + " (ability " + std::string(nameOf(ability)) + "), was " +
                    std::to_string(skinVariant));
  skinVariant = validSkins[size_t(random.nextInt(0, int(validSkins.size())))];
}

std::string BotForGame::ToString() const {
  return botName + "(" + playerId + ") have ability " + std::string(nameOf(ability)) + " and skin variant " +
         std::to_string(skinVariant) + ". Hero level " + std::to_string(heroLevel) + ", ico " + std::to_string(ico) +
         ", titile " + std::to_string(title) + ", dpod " + std::to_string(dropPod) + " team ID " +
         std::to_string(botTeam) + "/" + std::to_string(botInTeamIndex);
}
