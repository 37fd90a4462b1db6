/*
 * Shows an item that lies on the ground. Its mesh, spin, rings and quality mark are chosen once,
 * at spawn, while its place, size, blinking and ring of progress follow the current frame in each
 * update. Spawn ends with an update, so the item starts out in its right state. The update ends in
 * showTaking, which notes in m_IsTaken whether somebody takes the item; BlickCannotTake reads that
 * flag and refuses to blink then. Both set the colour of the outline, and m_Blink decides which of
 * them may.
 */
#include "game/match/entities/ItemToTake.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/Rotation.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

using namespace engine;

namespace QV::Game {

COMPONENT(SimpleItemToTake)

std::string meshOf(const GameResourceManager& resources, const Moment& moment, const TakeableItemData& data) {
  constexpr int PACK = 10;  // from this value on, a coin looks like a pack, where the mode doesn't say otherwise
  // A gadget is asked for first. An item that is neither a gadget nor a common one leaves with an
  // empty name, so the lines after these two may dereference `common()`.
  if (data.gadget()) return std::string(nameOf(*data.gadget()));
  if (!data.common()) return "";
  if (*data.common() == CommonItemType::ScavengeToken) return resources.huntTheme().ingameModel;
  const auto* plunder = moment.now.Config().modeData.as<PlunderingGameModeConstants>();
  // Without plundering constants, a coin of quality 9 keeps its own mesh and one of 10 becomes a
  // pack.
  const bool isPack =
      *data.common() == CommonItemType::Coin && data.quality >= (plunder ? plunder->bigCoinValueMin : PACK);
  return isPack ? "coinPack" : std::string(nameOf(*data.common()));
}

void SimpleItemToTake::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  if (const auto* data = its<TakeableItemData>(moment)) {
    m_Model->setMesh(meshOf(*m_Resources, moment, *data));
    const bool isToken = data->common() && *data->common() == CommonItemType::HeroToken;
    m_Model->object().get<Rotation>()->setSpeed(isToken ? 60 : 30);
    m_Rings->setActive(data->gadget());
    const bool isGood = data->gadget() && data->quality > 1;
    m_QualityIndicator->setEnabled(isGood);
    if (isGood) {
      const auto& qualities = Graphic::ColorPreset::get().itemQualityColors;
      // The index is at least 1 here, and qualities beyond the table get its last colour: with 5
      // colours, quality 9 gives min(8, 4) = 4. The table must not be empty.
      m_QualityIndicator->setColor(qualities[std::min(size_t(data->quality) - 1, qualities.size() - 1)]);
    }
  }
  UpdateItem(moment);
}

// Whether the item is invisible right now. During its last three seconds it blinks two, three, then four times a
// second.
static bool isBlinkedOut(const Frame& frame, const TakeableItem& item) {
  const int rate = frame.updateRate(), left = item.dieFrame - frame.Number;
  // An item that is being taken, or whose `dieFrame` is below 1, doesn't blink. The bound of three
  // seconds also keeps `left / rate` between 0 and 2, so the divisor below is 2 to 4.
  if (frame.exists(item.takeingPlayer) || item.dieFrame < 1 || left >= 3 * rate || left < 0) return false;
  // At 30 updates a second and 70 frames left, the period is 30 / (4 - 2) = 15; 70 % 15 = 10 lies
  // in its second half, so the item is invisible.
  const int period = std::max(rate / (4 - left / rate), 1);
  return 2 * (left % period) >= period;
}

void SimpleItemToTake::UpdateItem(const Moment& moment) {
  const auto* item = its<TakeableItem>(moment);
  if (!item) return;
  // An item that has landed is set exactly to its place: moved smoothly, it would stop above the ground.
  item->has(TakeableItem::LANDED) ? SetPosition(moment) : SimObjectPooled::UpdateItem(moment);
  const auto* data = its<TakeableItemData>(moment);
  m_Content->setActive(!(data && m_Resources->isHidden(*data)) &&
                       CompareHelpers::IsValidItemForMe(moment.now, entityRef, *item, m_PlayerCamera->showedForPlayer));
  m_Model->setEnabled(!isBlinkedOut(moment.now, *item));
  const float age = float(moment.now.Number - item->spawnFrame) / float(moment.now.updateRate());
  // It grows from 0.4 to full size in half a second: at an age of 0.25 s the scale is 0.7.
  m_Model->object().setLocalScale(Vector3::one() * mix(0.4f, 1.f, clamp01(2 * age)));
  m_Attention->setActive(item->has(TakeableItem::NEED_UI_HINT) && item->has(TakeableItem::LANDED));
  showTaking(moment, *item);
}

void SimpleItemToTake::showTaking(const Moment& moment, const TakeableItem& item) {
  const auto& colors = Graphic::ColorPreset::get();
  const auto* taker = moment.now.get<LiveData>(item.takeingPlayer);
  m_IsTaken = taker;
  // The blink is killed before the check below, so that the outline fades in this same update; a
  // blink still running keeps the colour to itself.
  if (taker) m_Blink.kill();
  if (!m_Blink.isActive()) m_OutlineSprite->setColor(colors.notTaking.withAlpha(taker ? 0.3f : 1));
  m_BackGround->setAlpha(taker ? 0.3f : 0.1f);
  m_TakeIndicator->setEnabled(taker);
  if (!taker) return;
  const float progress = real(item.takeingProgress / moment.now.Config().takeItemBaseTime);
  const bool isKept = item.has(TakeableItem::IS_TAKE);  // false: the item will fall apart into scraps or a coin
  const PlayerRef player = taker->myOwner;
  const engine::Color side = player == m_PlayerCamera->showedForPlayer ? colors.friendly
                             : m_PlayerCamera->IsFriendly(moment, player)
                                 ? m_Resources->GetTeamPlayerColor(true, moment, player)
                                 : colors.enemyTakeItem;
  // The ring fills for an item that will be kept and empties for one that will fall apart: a
  // progress of 0.25 gives 0.25 or 0.75.
  m_TakeIndicator->setAmount(isKept ? progress : 1 - progress);
  m_TakeIndicator->setColor(isKept ? side : colors.enemy);
}

bool SimpleItemToTake::BlickCannotTake() {
  if (m_IsTaken || m_Blink.isActive()) return false;
  const auto& colors = Graphic::ColorPreset::get();
  auto show = [this, &colors](float t) { m_OutlineSprite->setColor(int(t * 6) % 2 ? colors.notTaking : colors.enemy); };
  m_Blink = Tween::make(this, 1.8f, nullptr, show).ease(Ease::Linear);
  return true;
}

}  // namespace QV::Game
