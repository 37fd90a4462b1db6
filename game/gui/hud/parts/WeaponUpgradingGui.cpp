// In fights a weapon gains levels. For each level the player chooses one of two upgrades; if he chooses none for a
// while, the match does.
#include <numbers>

#include "engine/world/MeshImage.h"
#include "framework/basics/TweenManager.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/device/PlayerInput.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"
#include "game/match/view/GameResourceManager.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

namespace QV::Gui {

class WeaponUpgradeSlotGui : public Component {
 public:
  NEEDS(m_Localization)
  void onCreated() override {
    get<PlayerInput::ButtonInGame>()->ButtonPressed.add(this, [this] { Clicked(); });
  }
  void Initialize(const WeaponUpgradeDefinition::UpgradeAndChance& offer, const std::string& weapon) {
    const auto& colors = Graphic::ColorPreset::get();
    const auto& look = DataPresets::preset<DataPresets::UpgradePreset>(offer.upgrade);
    const bool isDamage = offer.upgrade == WeaponUpgrade::Damage, isDouble = offer.value == 2;
    m_ColoredBg->setColor(isDamage   ? colors.weaponUpgradeOrange.withAlpha(0.85f)
                          : isDouble ? colors.weaponUpgradePurple.withAlpha(0.85f)
                                     : *paletteColor("panel"));
    m_Icon->setSprite(look.iconBasicMain);
    m_Icon->object().setActive(!isDamage);  // for damage, the weapon itself is shown
    m_Weapon->object().setActive(isDamage);
    if (isDamage) m_Weapon->setMesh(weapon);
    m_SecondArrow->setActive(isDouble);
    m_BottomText->setText(m_Localization->LocalizeFormat(
        "ID_UpgradingXPlusY", m_Localization->Localize(look.localizationId), int(offer.value)));
  }
  Event<> Clicked;
  FIELDS(m_ColoredBg, m_Icon, m_Weapon, m_SecondArrow, m_BottomText)

 private:
  Ref<Image> m_ColoredBg, m_Icon;
  Ref<MeshImage> m_Weapon;
  Ref<Object> m_SecondArrow;
  Ref<Label> m_BottomText;
  Ref<LocalizationModule> m_Localization;
};
COMPONENT(WeaponUpgradeSlotGui)

class WeaponUpgradingGui : public Component {
 public:
  NEEDS(m_LocalInput, m_Resources, m_Localization, m_SoundsManager)
  void Construct(Game::SimGuiUpdater& updater, TablesModule& tables, Meta::PlayerManager* player);
  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void OnUpdateGame(const Game::MatchView& match);
  void pickFirst(const Game::MatchView& match);
  FIELDS(m_Bar, m_Progress, m_ProgressText, m_Upgrades, m_Slot1, m_Slot2, m_TapBox, m_UpgradePickedSound)

 private:
  static constexpr float BOX_X_POS = 112;
  void pick(int slot);
  void showLevel(const WeaponLeveling& leveling, const WeaponUpgradeDefinition& definition, bool mustChoose);
  void showOffers(const Game::MatchView& match, const WeaponLeveling& leveling);
  void flash(int slot);

  Ref<Object> m_Bar, m_Upgrades;
  Ref<Image> m_Progress, m_TapBox;
  Ref<Label> m_ProgressText;
  Ref<WeaponUpgradeSlotGui> m_Slot1, m_Slot2;
  OptionalRef<SoundEntryBase> m_UpgradePickedSound;
  Ref<Game::LocalInput> m_LocalInput;
  Ref<Game::GameResourceManager> m_Resources;
  Ref<LocalizationModule> m_Localization;
  OptionalRef<SoundsManager> m_SoundsManager;
  bool m_IsAllowed = true;  // false for beginners, who have enough to do: the match picks for them
  int m_Level = -1, m_PickedLevel = -1;
  bool m_IsShown = false;
  double m_OfferedAt = 0;         // in real time
  std::optional<Vector2> m_Rest;  // the place to which the cards rise
  EntityRef m_ShowFor;
  PlayerRef m_ShowedPlayer;
  std::optional<EventSubscription> m_WeaponChanged;
  TweenManager m_Tweens;
};
COMPONENT(WeaponUpgradingGui)

void WeaponUpgradingGui::Construct(Game::SimGuiUpdater& updater, TablesModule& tables, Meta::PlayerManager* player) {
  const auto& constants = tables.tables().need<GameplayConstants>();
  const int learns = constants.value<int32_t>(GameplayConstants::Ids::HideIngameWeaponLevelBattles);
  m_IsAllowed = !player || player->data.totalPlayedBattles() >= learns;
  updater.Register(*this, &WeaponUpgradingGui::OnUpdateGame);
  if (!m_IsAllowed) updater.Register(*this, &WeaponUpgradingGui::pickFirst, 30);
}

void WeaponUpgradingGui::onCreated() {
  m_Slot1->Clicked.add(this, [this] { pick(0); });
  m_Slot2->Clicked.add(this, [this] { pick(1); });
}

void WeaponUpgradingGui::onEnabled() {
  m_ShowFor = {};
  m_IsShown = false;
  m_Upgrades->setActive(false);
}

void WeaponUpgradingGui::onDisabled() {
  m_Tweens.CompleteTweens(true);
  m_WeaponChanged.reset();
}

void WeaponUpgradingGui::pick(int slot) {
  constexpr double TO_SEE = 0.45;  // seconds: else a double tap would choose the next upgrade, too, if several wait
  if (Time::unscaledNow() < m_OfferedAt + TO_SEE) return;
  m_LocalInput->DoCommand(PickWeaponUpgradeCommand{uint8_t(slot)});
  m_Upgrades->setActive(false);
  flash(slot);
}

static bool isPending(const Game::MatchView& match, const WeaponLeveling& leveling) {
  return match.isLocal && leveling.level > leveling.pickedLevel && leveling.toPick[0] != 0;
}

void WeaponUpgradingGui::pickFirst(const Game::MatchView& match) {
  const auto* leveling = match.get<WeaponLeveling>();
  if (leveling && isPending(match, *leveling)) m_LocalInput->DoCommand(PickWeaponUpgradeCommand{0});
}

void WeaponUpgradingGui::OnUpdateGame(const Game::MatchView& match) {
  const auto* leveling = match.get<WeaponLeveling>();
  m_Bar->setActive(leveling);
  if (!leveling) return m_Upgrades->setActive(false);
  const bool isOther = std::exchange(m_ShowFor, match.shown) != match.shown;
  if (isOther) {
    m_Level = m_PickedLevel = -1;
    m_ShowedPlayer = match.get<LiveData>()->myOwner;
  }
  if (!m_WeaponChanged && m_IsAllowed)
    m_WeaponChanged = match.game.events.Subscribe<EventWeaponChanged>([this](const EventWeaponChanged& event, int32_t) {
      if (event.autopick && event.picked >= 0 && event.forPlayer == m_ShowedPlayer) flash(event.picked);
    });
  const bool isNew = std::exchange(m_PickedLevel, leveling->pickedLevel) != leveling->pickedLevel;
  const bool isShown = m_IsAllowed && isPending(match, *leveling);
  showLevel(*leveling, assetOf<WeaponUpgradeDefinition>(match.frame), isShown);
  if (isShown && (isNew || !m_IsShown)) showOffers(match, *leveling);
  if (!isShown && m_IsShown) m_Upgrades->setActive(false);
  m_IsShown = isShown;
  // Shortly before the match picks for the player, the cards pulse.
  constexpr float WARNING = 3, BREATH = 1.5f;  // seconds
  const float left = float(leveling->autoPickTimer) / float(match.frame.updateRate());
  const float wave = left < WARNING ? std::cos(left / BREATH * 2 * std::numbers::pi_v<float>) : 1;
  m_Upgrades->get<Group>()->setAlpha(0.8f + 0.2f * wave);
}

// While the player has to choose an upgrade, the label of the weapon's level says so, as there is no room for a heading
// above the cards.
void WeaponUpgradingGui::showLevel(const WeaponLeveling& leveling, const WeaponUpgradeDefinition& definition,
                                   bool mustChoose) {
  const bool hasNoUpgradeLeft = leveling.level > 0 && leveling.toPick[0] == 0;
  const bool isMaxed = leveling.level >= definition.xpToLevelUp.size() || hasNoUpgradeLeft;
  const float part = isMaxed ? 1 : float(leveling.xp) / float(std::max<int>(1, definition.xpToLevelUp[leveling.level]));
  m_Progress->setAmount(part > 0 ? std::clamp(part, 0.1f, 1.f) : 0);
  const int before = std::exchange(m_Level, leveling.level);
  if (before == leveling.level && mustChoose == m_IsShown) return;
  m_ProgressText->setText(mustChoose ? m_Localization->Localize("ID_ChooseWeaponUpgrade")
                          : isMaxed  ? m_Localization->Localize("ID_WeaponFullyMaxedOut")
                                     : m_Localization->LocalizeFormat("ID_LevelX", leveling.level + 1));
  if (before < 0 || before == leveling.level) return;
  m_Tweens.Add(Sequence(this)
                   .append(scaleTo(*m_Bar, 1.1f, 0.25f).ease(Ease::OutBack))
                   .wait(0.26f)
                   .append(scaleTo(*m_Bar, 1, 0.1f)));
}

void WeaponUpgradingGui::showOffers(const Game::MatchView& match, const WeaponLeveling& leveling) {
  const auto& offers = assetOf<WeaponUpgradeDefinition>(match.frame).possibless;
  const auto* weapon = match.get<Weapon>();
  const std::string mesh = weapon ? m_Resources->GetWeaponModelName(weapon->weaponIndex) : "";
  const bool areTwo = leveling.toPick[1] != 0;
  m_OfferedAt = Time::unscaledNow();
  m_Slot1->Initialize(offers.at(leveling.toPick[0] - 1u), mesh);
  if (areTwo) m_Slot2->Initialize(offers.at(leveling.toPick[1] - 1u), mesh);
  m_Slot1->object().rect()->setAnchoredPosition({areTwo ? -BOX_X_POS : 0, 0});
  m_Slot2->object().setActive(areTwo);
  m_Upgrades->setActive(true);
  m_Upgrades->setLocalScale(Vector3::one() * 0.5f);
  m_Tweens.Add(scaleTo(*m_Upgrades, 1, 0.35f));
  Rect& cards = *m_Upgrades->rect();
  if (!m_Rest) m_Rest = cards.anchoredPosition();
  cards.setAnchoredPosition(*m_Rest - Vector2{0, 110});
  m_Tweens.Add(anchorYTo(cards, m_Rest->y, 0.35f).ease(Ease::OutBack));
}

void WeaponUpgradingGui::flash(int slot) {
  if (m_SoundsManager) m_SoundsManager->PlayMenuSound(m_UpgradePickedSound, false, SoundLayers::GUI_INFO_LAYER);
  Object& box = m_TapBox->object();
  const bool areTwo = m_Slot2->object().isSwitchedOn();
  box.rect()->setAnchoredPosition({!areTwo ? 0 : slot == 0 ? -BOX_X_POS : BOX_X_POS, box.rect()->anchoredPosition().y});
  box.setLocalScale(Vector3::one());
  m_TapBox->setAlpha(0.6f);
  m_Tweens.Add(scaleTo(box, 1.55f, 0.3f));
  m_Tweens.Add(fadeTo(*m_TapBox, 0, 0.3f));
}

}  // namespace QV::Gui
