/*
 * Fills the screens shown after a player's death or at the end of a match, and picks which of them
 * suits the game type. Match results arrive as EndGameScreenData, which EndScreen keeps so that a
 * derived screen's Initialize can turn it into heroes, sky, names and streaks. The cause of death
 * is told apart by dynamic_cast, both for the stage and for the text about the killer. Functions
 * that place things by the width of a text, or fly a part in, read the current layout, so texts
 * and positions have to be set before they are called.
 */
#include "game/gui/hud/screens/EndScreen.h"

#include "framework/presets/GamePresets.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/PlunderEndGameScreen.h"
#include "game/gui/hud/screens/TDMEndGameScreen.h"
#include "simulation/model/CoinModes.h"
#include "simulation/model/Commands.h"

namespace QV::Gui {

using namespace Events;

COMPONENT(EndScreen)
COMPONENT(EndSkyGui)
COMPONENT(TitleWings)
COMPONENT(PlayerAndHeroInfoGui)
COMPONENT(EndScreenKilledByGui)
COMPONENT(LadderRow)

// ---- What all end screens share

void EndScreen::ShowScreen(const EndGameScreenData& data) {
  // Stored first because neither Initialize nor GUIScreen::ShowScreen is handed the data; an open
  // screen is just filled again.
  m_Data = data;
  isActive() ? Initialize() : GUIScreen::ShowScreen();
}

// A derived screen may lead elsewhere: EndGameScreen opens the spectator screen while the match
// goes on, instead of asking for a respawn.
void EndScreen::OnContinueClick() { goesOn() ? m_LocalInput->DoCommand(RespawnCommand{}) : leave(); }

void EndScreen::leave() {
  // The match control is optional; without one this does nothing.
  if (m_Control) m_Control->EndGame(false);
}

int winStreakAfter(const IGameFlow* gameFlow, int place, int inTeamPlace, int old) {
  // Without a game flow or a started mode there is no rule to apply, so the old streak is returned
  // as it was.
  const auto mode = gameFlow ? gameFlow->StartedGameMode() : nullptr;
  return mode ? mode->ComputeWinStreak(place, inTeamPlace, old) : old;
}

EndScreen& endScreenFor(GUIMenu& menu, const EndGameScreenData& data) {
  // The order matters: a coin mode gets its own screen even if its data also has teams.
  if (isAboutCoins(data.gameType)) return *menu.Get<PlunderEndGameScreen>();
  if (data.teams()) return *menu.Get<TDMEndGameScreen>();
  return *menu.Get<EndGameScreen>();
}

HeroLook lookOf(const Game::GameResourceManager& resources, const Meta::LegendLink& hero) {
  HeroLook look{.skin = resources.GetSkinName(hero), .color = *paletteColor("friend")};
  // Without a weapon for this index the hero still gets his skin and colour.
  if (const WeaponConcreteTier* weapon = resources.weapon(hero.weaponIndex)) look.take(*weapon);
  return look;
}

// The heroes to show. Zombies and mercenaries are shown only as killers: they win nothing.
std::vector<HeroLook> EndScreen::looks(bool areKillers) const {
  using enum PlayerInfo::EntityType;
  // May be null, for instance for winners; the casts below then give null too.
  const KilledByData* cause = m_Data.killedByData.get();
  const auto* game = dynamic_cast<const KilledByGame*>(cause);
  const auto* someone = dynamic_cast<const KilledByPlayer*>(cause);
  const auto* gun = dynamic_cast<const KilledByWeapon*>(cause);
  const auto* gadget = dynamic_cast<const KilledByGadget*>(cause);
  const bool isBoss = someone && someone->player == owner::HERO_BOSS;
  // Which zombie or mercenary it was: the number selects its settings below. It stays 0 if the
  // cause carries none.
  const int kind = game ? game->entityData : gun ? gun->sourceType : gadget ? gadget->sourceType : 0;
  std::vector<HeroLook> looks;
  for (const PlayerInfo& player : m_Data.playersInfo) {
    // Winners are taken without a check of their type. A killer that fits no branch adds nothing,
    // so the result can be shorter than playersInfo, or empty.
    if (!areKillers || player.isPlayer || player.isBot || isBoss)
      looks.push_back(lookOf(*m_Resources, player.legendLink));
    else if (player.entityType == Zombie) looks.push_back({.skin = m_Resources->GetZombieSettings(kind).skinName});
    else if (player.entityType == Mercenery) {
      looks.push_back({.skin = m_Resources->GetNPCSetting(kind).skinName});
      // A mercenary's weapon comes from the cause of death, not from a legend link as a hero's
      // does.
      if (gun && gun->weapon) looks.back().take(*gun->weapon);
    }
  }
  return looks;
}

void EndScreen::showHeroes(const std::vector<HeroLook>& heroes, bool areKillers) {
  constexpr int PLACES = 3;
  m_Hero->letRunIn(!areKillers);
  // Places without a hero are cleared, so that nobody stays from an earlier show. Heroes beyond
  // the third are left out.
  for (int i = 0; i < PLACES; i++) i < int(heroes.size()) ? m_Hero->show(heroes[size_t(i)], i) : m_Hero->clear(i);
  m_Hero->object().setActive(!heroes.empty());
  // A picture of the deadly thing stands in for the heroes, so it is looked up just when the stage
  // is empty.
  const auto* byGame = heroes.empty() ? dynamic_cast<const KilledByGame*>(m_Data.killedByData.get()) : nullptr;
  m_Thing->object().setActive(byGame);
  if (byGame) m_Thing->setSprite(DataPresets::preset<DataPresets::SpecialKillPreset>(byGame->killType).iconSprite);
}

void EndSkyGui::show(EndMood mood, bool hasSun) {
  struct Colors {
    uint32_t glow, dusk, night, sun;
  };
  // One row for each EndMood, in the order of the enum, since the mood is the index: a new mood
  // needs a row at the same position.
  static constexpr Colors BY_MOOD[] = {{0xff9a63, 0x8a35b0, 0x171a55, 0xfff6d0},
                                       {0xd8455a, 0x55206e, 0x12132f, 0xff8f7c},
                                       {0x4cbcf5, 0x2c55b8, 0x151b4c, 0xe4f7ff}};
  // Splits 0xRRGGBB into parts from 0 to 1: 0xff9a63 gives 255, 154 and 99, so about 1, 0.6 and
  // 0.39.
  auto color = [](uint32_t rgb) {
    return Color{float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255};
  };
  const Colors& colors = BY_MOOD[size_t(mood)];
  m_Sun->object().setActive(hasSun);
  m_Sky->setColor(color(colors.night));  // seen on tall phones, where the other layers don't reach the top
  m_Glow->setColor(color(colors.glow));
  m_Dusk->setColor(color(colors.dusk));
  m_Night->setColor(color(colors.night));
  m_Sun->setColor(color(colors.sun));
  m_Sun->setShadowColor(color(colors.sun).withAlpha(0.4f));
}

Tween flyIn(Rect& part, Vector2 from, float seconds) {
  // The current position is taken as the goal. If an earlier flight were still under way, the part
  // would end up wherever it was caught, which is why EndGameScreen completes its arrival before
  // it starts a new one.
  const Vector2 place = part.anchoredPosition();
  part.setAnchoredPosition(place + from);
  return anchorTo(part, place, seconds);
}

void TitleWings::show(Color color) {
  constexpr float GAP = 14;
  // Measures the title, so its text must be set before this call.
  const float title = object().parent()->get<Label>()->textArea().size().x, wing = m_Left->object().rect()->size().x;
  m_Left->setColor(color);
  m_Right->setColor(color);
  // The offset is half of both widths plus the gap: a title 400 wide and a wing 100 wide give 250
  // + 14 = 264 to each side.
  m_Left->object().rect()->setAnchoredPosition({-(title + wing) / 2 - GAP, 0});
  m_Right->object().rect()->setAnchoredPosition({(title + wing) / 2 + GAP, 0});
}

Tween TitleWings::flyIn(float seconds) {
  constexpr float FROM = 1500;
  // Call show() first, because the wings fly to the positions it sets. Gui:: is needed here, as
  // this method hides the free function of the same name.
  return Sequence(this)
      .insert(0, Gui::flyIn(*m_Left->object().rect(), {-FROM, 0}, seconds).ease(Ease::OutQuad))
      .insert(0, Gui::flyIn(*m_Right->object().rect(), {FROM, 0}, seconds).ease(Ease::OutQuad));
}

// ---- The player whom an end screen presents

std::string playedAs(const LocalizationModule& texts, const std::string& player, const std::string& hero) {
  // The player's name is compared with the hero's translated name, not with his id.
  const std::string name = texts.Localize("ID_BOT_" + hero);
  return name == player ? "" : texts.LocalizeFormat("ID_AsX", name);
}

static std::string heroIdOf(const Events::PlayerInfo& player) {
  return std::string(nameOf(HeroName(player.legendLink.ability)));
}

void PlayerAndHeroInfoGui::show(const Events::PlayerInfo& player, int newWinStreak, Color name, int oldWinStreak) {
  m_Icon->Initialize(player.playerIcon);
  m_Name->setText(player.name);
  m_Name->setColor(name);
  m_HeroName->setText(playedAs(*m_Localization, player.name, heroIdOf(player)));
  m_HeroLevel->setText(NumberFormatting::Format(player.heroLevel));
  m_Title->Initialize(player.playerTitle);
  m_Flag->Initialize(player.playerFlag);
  m_WinStreak->Initialize(newWinStreak, oldWinStreak);
  // Ends the change that an earlier show() may have left waiting, so that two don't play on the
  // same streak.
  m_StreakChange.kill();
  m_StreakChange = Sequence(this).wait(0.5f).append(m_WinStreak->changeTween());
  m_StreakChange.unscaled();  // at full speed, even if the last frames of the match still run slowly
}

void PlayerAndHeroInfoGui::show(const Events::EndGamePlayerData& player, int newWinStreak) {
  // Converts the match's record so that both kinds of data are presented in one way, with the
  // default name colour and no change of the streak.
  show(infoOf(player, player.isLocal, 0), newWinStreak);
}

// ---- What killed the player

void EndScreenKilledByGui::show(const EndGameScreenData& data, bool isCauseOnly) {
  // No cause hides the whole plate. EndGameScreen passes freshly made data if the player wasn't
  // eliminated.
  object().setActive(data.killedByData != nullptr);
  if (!data.killedByData) return;
  const auto* byGame = dynamic_cast<const KilledByGame*>(data.killedByData.get());
  const Cause cause = causeOf(*data.killedByData);
  // If the game itself killed the player, the cause is the headline; otherwise it is the first
  // entry of playersInfo, if there is one.
  std::string name = byGame ? cause.name : data.playersInfo.empty() ? "" : data.playersInfo[0].name, details;
  if (byGame)
    details = m_Localization->Localize(byGame->killType == SpecialKills::DamageArea ? "ID_KilledByRedZoneNote"
                                                                                    : "ID_HuhReally");
  else if (!data.playersInfo.empty() && (data.playersInfo[0].isPlayer || data.playersInfo[0].isBot))
    details = playedAs(*m_Localization, name, heroIdOf(data.playersInfo[0]));
  m_KillerName->setText(isCauseOnly ? "" : name);
  m_KillerDetails->setText(isCauseOnly ? "" : details);
  const auto* by = dynamic_cast<const KilledByPlayer*>(data.killedByData.get());
  m_Boss->setActive(by && by->player == owner::HERO_BOSS);
  // Measured after the name is set, so the sign keeps left of it: a name 300 wide puts it at -150
  // - 50 = -200.
  m_Boss->rect()->setAnchoredPosition({-m_KillerName->textArea().size().x / 2 - 50, 0});
  showStats(data);
  // A cause from the game already stands in the headline, so it isn't repeated here. A weapon
  // without a name still keeps this part visible, for its mesh.
  m_Cause->setActive(!byGame && !(cause.name.empty() && cause.weapon.empty()));
  m_CauseName->setText(cause.name + elementOf(*data.killedByData));
  m_CauseKind->setText(cause.kind.empty() ? "" : m_Localization->Localize(cause.kind));
  // Icon and mesh exclude each other: a cause with a weapon mesh shows the mesh.
  m_CauseIcon->object().setActive(cause.weapon.empty());
  m_CauseIcon->setSprite(cause.icon);
  m_CauseWeapon->object().setActive(!cause.weapon.empty());
  if (!cause.weapon.empty()) m_CauseWeapon->setMesh(cause.weapon);
}

// The killer's kills and assists, in modes that count them for two teams.
void EndScreenKilledByGui::showStats(const EndGameScreenData& data) {
  const auto* by = dynamic_cast<const KilledByPlayer*>(data.killedByData.get());
  const EndGamePlayerKillAssist* killer = nullptr;
  // The killer is sought by his slot, among the other team's players. If he isn't found there, or
  // the mode has no teams, the statistics are hidden.
  if (by && data.teams())
    for (const EndGamePlayerKillAssist& player : data.teams()->GetOtherTeam().players)
      if (player.playerNum == by->player.slot()) killer = &player;
  m_Stats->setActive(killer);
  if (!killer) return;
  m_Kills->setText(NumberFormatting::Format(killer->kills));
  m_Assists->setText(NumberFormatting::Format(killer->assists));
}

// "Burning" or "bleeding", if the player died of that and not of the hit itself.
std::string EndScreenKilledByGui::elementOf(const KilledByData& killedBy) const {
  const auto* player = dynamic_cast<const KilledByPlayer*>(&killedBy);
  if (!player || (player->damageElemet != DamageType::Burning && player->damageElemet != DamageType::Bleeding))
    return "";
  // The separator is part of the result, so that the caller can append it to the name of the cause
  // without a check.
  return " + " + m_Localization->Localize(player->damageElemet == DamageType::Burning ? "ID_Burn" : "ID_Bleed");
}

// Returns what kind of thing this deadly effect came from, such as a booster; empty if that isn't known.
static std::string kindOf(PlayerSpecialKill effect) {
  // These are text ids, which show() translates; Cause::name, in contrast, is translated already.
  if (effect == PlayerSpecialKill::Trail) return "ID_SpecialAbility";
  if (effect == PlayerSpecialKill::DashRam) return "ID_Booster";
  return effect == PlayerSpecialKill::TrappedItem ? "ID_Perk" : "";
}

// Tries the kinds of cause in turn. A KilledByWeapon without a weapon falls through to the later
// checks, and a cause that fits none gives an empty Cause, which hides that part of the plate.
EndScreenKilledByGui::Cause EndScreenKilledByGui::causeOf(const KilledByData& killedBy) const {
  if (const auto* gun = dynamic_cast<const KilledByWeapon*>(&killedBy); gun && gun->weapon) {
    const std::string id = "ID_Weapon_" + gun->weapon->skinName, name = m_Localization->Localize(id);
    // Getting the id itself back is taken to mean that there is no text for it.
    const bool hasName = name != id;  // mercenaries' weapons have no names
    return {"", hasName ? name : "", hasName ? "ID_Weapon" : "",
            m_Resources->GetWeaponModelName(gun->weapon->configIndex)};
  }
  if (const auto* gadget = dynamic_cast<const KilledByGadget*>(&killedBy)) {
    const auto& look = DataPresets::preset<DataPresets::GadgetPreset>(gadget->ability);
    return {look.iconSprite, m_Localization->Localize(look.localizationId), "ID_Gadget"};
  }
  if (const auto* ability = dynamic_cast<const KilledByPlayerability*>(&killedBy)) {
    const std::string name(nameOf(ability->ability));
    // The sprite and the text are both found by the ability's name, so their keys have to follow
    // it.
    return {"ability-" + name, m_Localization->Localize("ID_Ability_" + name), "ID_SpecialAbility"};
  }
  if (const auto* effect = dynamic_cast<const KilledByEffect*>(&killedBy)) {
    const auto& look = DataPresets::preset<DataPresets::SpecialKillPreset>(effect->effect);
    return {look.iconSprite, m_Localization->Localize(look.localizationId), kindOf(effect->effect)};
  }
  const auto* game = dynamic_cast<const KilledByGame*>(&killedBy);
  if (!game) return {};
  const auto& look = DataPresets::preset<DataPresets::SpecialKillPreset>(game->killType);
  // A zombie's name comes from its own settings, but its icon from the preset of the kill type.
  const bool isZombie = game->killType == SpecialKills::ZombieHit;
  return {look.iconSprite, m_Localization->Localize(isZombie ? m_Resources->GetZombieSettings(game->entityData).name
                                                             : look.localizationId)};
}

// ---- Ladders

static constexpr float ALPHA_WHEN_OUT = 0.5f;  // how much is seen of the name of somebody who is out

LadderRow::Player LadderRow::of(const Events::EndGamePlayerData& player, const std::string& hero, int place, int score,
                                int assists) {
  // The remaining fields keep their defaults, such as no streak and not out; the caller sets those
  // that its ladder needs.
  return {.place = place,
          .name = player.playerName,
          .hero = hero,
          .isLocal = player.isLocal,
          .score = score,
          .assists = assists,
          .title = player.playerTitle,
          .flag = player.playerFlag};
}

void LadderRow::show(const Player& player) {
  constexpr float WITH_TITLE = 13;
  m_Title->Initialize(player.title);
  m_Flag->Initialize(player.flag);
  // Hidden by alpha and not deactivated, so that AnimateEliminated has just to fade it in.
  m_DeathX->setAlpha(player.isOut ? 1 : 0);
  Rect& name = *m_Name->object().rect();
  // Depends on the title initialized above. Without a title the name goes back to the middle, in
  // case the row showed one before.
  name.setAnchoredPosition({name.anchoredPosition().x, m_Title->shown() ? WITH_TITLE : 0});
  m_Place->setText(player.place > 0 ? NumberFormatting::FormatOrdinal(player.place) : "");
  m_Crown->setActive(player.hasCrown);
  m_Name->setText(player.name);
  m_Name->setColor((player.isLocal ? *paletteColor("action") : Color()).withAlpha(player.isOut ? ALPHA_WHEN_OUT : 1));
  m_You->setActive(player.isLocal);
  m_Face->setMesh(player.hero);
  m_Score->setText(NumberFormatting::Format(player.score));
  m_Assists->object().setActive(player.assists >= 0);
  // A negative number means that assists aren't counted, while 0 is a real result and is shown.
  if (player.assists >= 0) m_Assists->setText(NumberFormatting::Format(player.assists));
  m_Lost->setText(player.lost > 0 ? m_Localization->LocalizeFormat("ID_SymbolMinusX", player.lost) : "");
  constexpr float FIRST = 0.4f, APART = 0.2f;  // seconds; the first place's streak changes after both
  m_WinStreak->Initialize(player.streak, player.oldStreak);
  m_StreakChange.kill();
  // A falling player's streak waits for AnimateEliminated. The return comes after kill(), so that
  // no earlier change goes on in this row.
  if (player.isFalling) return;
  // Streaks change one row after another: place 1 waits 0.4 + 0.2 = 0.6 seconds, and place 3 with
  // two rows of another ladder before it waits 0.4 + 0.2 * 5 = 1.4.
  m_StreakChange =
      Sequence(this).wait(FIRST + APART * float(player.place + player.after)).append(m_WinStreak->changeTween());
}

void LadderRow::AnimateEliminated() {
  // The cross starts too large and shrinks onto the name while it fades in, like a stamp.
  m_DeathX->object().setLocalScale(Vector3::one() * 1.7f);
  scaleTo(m_DeathX->object(), 1, 0.25f);
  fadeTo(*m_DeathX, 1, 0.1f);
  // Ends at the same alpha that show() gives to a player who is out, so showing the row again
  // makes no jump.
  fadeTo(*m_Name, ALPHA_WHEN_OUT, 0.25f);
  // Plays the change that show() prepared from the old and new streak, so show() must have run
  // with isFalling set.
  m_StreakChange = Sequence(this).wait(0.1f).append(m_WinStreak->changeTween());
}

}  // namespace QV::Gui
