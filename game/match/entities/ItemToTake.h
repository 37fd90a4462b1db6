#pragma once
// The view of an item on the ground: its ring fills while somebody takes it, and it blinks before it vanishes.

#include "engine/core/Tween.h"
#include "engine/effects/GroundSprite.h"
#include "engine/world/Model.h"
#include "game/match/view/SimObjectPooled.h"
#include "simulation/model/ItemComponents.h"

namespace QV::Game {

class GameResourceManager;

// The mesh of an item. A coin of great value looks like a pack of coins.
std::string meshOf(const GameResourceManager& resources, const Moment& moment, const TakeableItemData& data);

class SimpleItemToTake : public SimObjectPooled {
 public:
  NEEDS(m_Resources)
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  bool BlickCannotTake();  // blinks, as the player can't take it; false: it blinks already, or somebody takes it
  FIELDS(m_Content, m_Model, m_Rings, m_BackGround, m_OutlineSprite, m_TakeIndicator, m_QualityIndicator, m_Attention)

 private:
  void showTaking(const Moment& moment, const TakeableItem& item);

  engine::Ref<engine::Object> m_Content, m_Rings;
  engine::Ref<engine::Model> m_Model;
  engine::Ref<engine::GroundSprite> m_BackGround, m_OutlineSprite, m_TakeIndicator, m_QualityIndicator;
  engine::Ref<engine::Object> m_Attention;  // an effect over items that the player should notice
  engine::Ref<GameResourceManager> m_Resources;
  engine::Tween m_Blink;
  bool m_IsTaken = false;
};

}  // namespace QV::Game
