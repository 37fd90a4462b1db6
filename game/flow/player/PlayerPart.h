#pragma once
// A service derives from PlayerPart to keep its part of the player's record, which comes with each download:
//
//   class TrophyManager : public GameManager, public PlayerPart<TrophyManager, PlayerTrophiesDataRaw> {
//    public:
//     void Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/trophies"); }

#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {

template <class Model, class Raw> class PlayerPart : public DataAccessObject<Model, Raw> {
 protected:
  void receive(PlayerManager& playerManager, const std::string& place) {
    m_PlayerManager = playerManager;
    playerManager.AddDataObject<Raw>(*this, place);
  }
  engine::Ref<PlayerManager> m_PlayerManager;
};

}  // namespace QV::Meta
