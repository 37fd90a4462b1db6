#include "game/gui/hud/screens/SpawnScreens.h"

#include "engine/core/Engine.h"
#include "engine/core/Scene.h"
#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gui/widgets/WinStreakGui.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

COMPONENT(PickSpawnScreen)
COMPONENT(TapToLandScreen)

// The player's data; nullptr if he hasn't connected yet.
static const RuntimePlayer* dataOf(const Game::MatchView& match, const PlayerHolder& holder) {
  return holder.state == PlayerState::NotConnected ? nullptr : match.frame.GetPlayerOrBotDataWithCheck(holder.player);
}

// The card of a member of the player's team.
class PickSpawnPlayerInfo : public Component {
 public:
  NEEDS(m_Localization)
  void showLoading() {
    get<Image>()->setEdgeColor(Graphic::ColorPreset::get().playerFriendly);
    m_LoadingPart->setActive(true);
    m_PlayerPart->setActive(false);
  }
  void show(const Game::MatchView& match, const PlayerHolder& holder, const Game::GameResourceManager& resources,
            Color color) {
    const RuntimePlayer* data = dataOf(match, holder);
    if (!data) return showLoading();
    get<Image>()->setEdgeColor(color);
    m_Name->setColor(color);
    m_LoadingPart->setActive(false);
    m_PlayerPart->setActive(true);
    if (std::exchange(m_Shown, holder.player) == holder.player) return;
    m_Face->setMesh(resources.GetPlayerSkinName(match, holder.player));
    m_Weapon->setMesh(resources.GetWeaponModelName(data->weaponIndex));
    m_Name->setText(resources.GetPlayerName(match, holder.player));
    const std::string hero = m_Localization->Localize("ID_BOT_" + std::string(nameOf(HeroName(data->playerAbility))));
    m_HeroName->setText(hero == m_Name->text() ? "" : hero);  // some bots bear their heroes' names
    m_HeroLevel->setText(NumberFormatting::Format(data->heroLevel));
    m_WinStreak->Initialize(data->winstreak);
  }
  void onDisabled() override { m_Shown = owner::NONE; }
  FIELDS(m_LoadingPart, m_PlayerPart, m_Face, m_Weapon, m_Name, m_HeroName, m_HeroLevel, m_WinStreak)

 private:
  Ref<Object> m_LoadingPart, m_PlayerPart;
  Ref<MeshImage> m_Face, m_Weapon;
  Ref<Label> m_Name, m_HeroName, m_HeroLevel;
  Ref<WinStreakGui> m_WinStreak;
  Ref<LocalizationModule> m_Localization;
  PlayerRef m_Shown = owner::NONE;  // whom the card shows, as long as it is seen
};
COMPONENT(PickSpawnPlayerInfo)

void PickSpawnScreen::Construct(Game::SimGuiUpdater& updater, Game::PickSpawn& pickSpawn) {
  updater.Register(*this, &PickSpawnScreen::OnUpdateGame);
  pickSpawn.placeOnMap = [map = Ref(this)](Vector2 finger) -> std::optional<Vec2> {
    if (!map || !map->isActive() || !map->m_Map->object().rect()->contains(finger)) return {};
    const Object& sheet = map->m_Map->object();
    const Vector2 middle = (sheet.rect()->worldCorners()[0] + sheet.rect()->worldCorners()[2]).xy() / 2;
    return map->m_Map->placeOf((finger - middle) / sheet.scale().x);
  };
}

void PickSpawnScreen::Initialize() {
  m_LastCounter = INT_MAX;  // each pick counts down anew
  m_Counter->setText("");
  m_Chosen.clear();
  m_NamedPlaces.clear();
  for (engine::Scene* scene : Engine::current().scenes.all())
    for (Game::MapPlace* place : scene->all<Game::MapPlace>()) m_NamedPlaces.push_back(place);
}

// Turns a marker once about its upright axis.
static void spin(Object& marker) {
  auto turn = [&marker](float part) { marker.setLocalRotation(Quaternion::degrees({0, 360 * part, 0})); };
  Tween::make(&marker, 0.5f, nullptr, turn).ease(Ease::InOutCubic);
}

std::vector<const PlayerHolder*> PickSpawnScreen::team(const Game::MatchView& match) const {
  const PlayerHolder& local = match.frame.Global().playerHolders[match.local];
  std::vector<const PlayerHolder*> members{&local};
  if (match.frame.Config().IsTeamGame())
    for (const PlayerHolder& holder : match.frame.players())
      if (holder.team == local.team && holder.player != local.player && dataOf(match, holder))
        members.push_back(&holder);
  return members;
}

void PickSpawnScreen::OnUpdateGame(const Game::MatchView& match) {
  if (!match.local.valid()) return;
  constexpr float TITLE = 170, TEAM = 294;
  MapImage::fitFrame(*m_Frame, mapData(match.frame), TITLE, TEAM);
  m_Map->show(mapData(match.frame), false);
  showPlaces();
  const auto members = team(match);
  const auto& colors = Graphic::ColorPreset::get();
  auto colorOf = [&](const PlayerHolder& member) {
    const Color color = m_Resources->GetTeamPlayerColor(true, match, member.player);
    // Without a party all friends have one colour, and only gold tells the player's own marker from theirs.
    return &member == members[0] && color == colors.playerFriendly ? colors.gold : color;
  };
  auto choosing = members;  // without those who have landed, as they may have moved on
  std::erase_if(choosing, [&](const PlayerHolder* member) {
    return member != members[0] && member->state != PlayerState::NotSpawned;
  });
  m_Markers->show(int(choosing.size()), [&](int i, Object& marker) {
    const PlayerHolder& member = *choosing[size_t(i)];
    // With his data, a player gets his team, and so another place than before.
    if (dataOf(match, member)) {
      const auto [chosen, isFirst] = m_Chosen.emplace(member.player.slot(), member.spawnPosition);
      if (!isFirst && std::exchange(chosen->second, member.spawnPosition) != member.spawnPosition) spin(marker);
    }
    marker.rect()->setAnchoredPosition(m_Map->pointOf(member.spawnPosition));
    marker.get<Image>()->setColor(colorOf(member));
    marker.setLocalScale(Vector3::one() * (i == 0 ? 1 : 0.7f));
  });
  m_Mates->show(match.frame.Config().GetPlayersInTeam(), [&](int i, Object& card) {
    auto* place = card.get<PickSpawnPlayerInfo>();
    if (size_t(i) >= members.size()) return place->showLoading();
    place->show(match, *members[size_t(i)], *m_Resources, colorOf(*members[size_t(i)]));
  });
  showArea(match, *members[0]);
  showCounter(int(std::ceil(Game::real(match.frame.Config().ToPrespawnTime(match.frame, *members[0])))));
}

// Names of the map's parts, except near its edges: a name would have no room there.
void PickSpawnScreen::showPlaces() {
  constexpr float INNER = 0.45f;
  std::vector<std::pair<Vector2, const Game::MapPlace*>> places;
  const Vector2 whole = m_Map->object().rect()->size();
  for (const auto& place : m_NamedPlaces) {
    const Vector2 at = m_Map->pointOf(Game::toGround(place->object().position()));
    if (std::abs(at.x) < INNER * whole.x && std::abs(at.y) < INNER * whole.y) places.push_back({at, place.get()});
  }
  m_Places->show(int(places.size()), [&](int i, Object& label) {
    label.rect()->setAnchoredPosition(places[size_t(i)].first);
    label.below<Label>()->setText(translated(places[size_t(i)].second->placeNameId()));
  });
}

// Shows the area in which the player's team may land.
void PickSpawnScreen::showArea(const Game::MatchView& match, const PlayerHolder& local) {
  const auto& areas = mapData(match.frame).playerSpawnAreasByTeam;
  m_SpawnArea->object().setActive(local.spawnAreaIndex < areas.size());
  if (local.spawnAreaIndex >= areas.size()) return;
  const Spawnpoint& area = areas[local.spawnAreaIndex];
  const Vec2 along = rotate(area.size, area.rotation);
  m_SpawnArea->setAnchoredPosition(m_Map->pointOf(area.center));
  m_SpawnArea->setSize(Vector2{std::abs(Game::real(along.x)), std::abs(Game::real(along.y))} * 2 * m_Map->unit());
}

void PickSpawnScreen::showCounter(int seconds) {
  if (seconds <= 0 || seconds >= m_LastCounter) return;
  m_LastCounter = seconds;
  m_Counter->setText(std::to_string(seconds));
  m_Fade.kill();
  m_Counter->setAlpha(1);
  m_Fade = fadeTo(*m_Counter, 0, 0.4f).delay(0.4f).ease(Ease::OutCubic);
  PlaySound(m_CountDownSound);
}

// ---- The place on which the player lands

void TapToLandScreen::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &TapToLandScreen::OnUpdateGame);
}

void TapToLandScreen::Initialize() {
  const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  m_MapName->setText(mode ? translated(DataPresets::preset<DataPresets::MapInfo>(mode->pickedMapName).mapLocId) : "");
}

void TapToLandScreen::OnUpdateGame(const Game::MatchView& match) {
  if (!match.local.valid()) return;
  const RuntimeConfig& config = match.frame.Config();
  const Fixed left = config.ToForceSpawn(match.frame, match.frame.Global().playerHolders[match.local]);
  m_CounterPart->setActive(left > 0);
  m_CounterFill->setAmount(clamp01(Game::partOf(left, config.spawnWaitInterval)));
}

}  // namespace QV::Gui
