/*
 * Keeps the meshes of the looks that are wanted now and frees the others. A name in m_Skins is a
 * request until its meshes are made: game events work out the wanted names, KeepOnlySkins drops
 * the rest, and LoadAllRequested fills the entries still without meshes. m_InProgress keeps that
 * loop from running twice, and m_InformAllLoaded decides whether it ends with
 * AllSkinsLoadComplete. A look the program lacks goes through fetch, which downloads it and then
 * hands it to LoadSkins.
 */
#include "game/looks/SkinLoader.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Recipes.h"
#include "engine/core/Time.h"
#include "engine/world/Mesh.h"
#include "framework/tables/GetDataServerAction.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/looks/CustomizationsManager.h"

namespace QV {
using engine::Mesh;

COMPONENT(SkinLoader)

static void log(const std::string& text) { engine::logInfo("#SKIN# " + text); }

engine::Task<> SkinLoader::InitAsync() {
  using Events::StartLoading;
  hear<StartLoading>([this](const StartLoading& loading) {
    using enum StartLoading::LoadingType;
    const Meta::PlayerLegend* hero = m_LegendManager->selected;
    if (loading.type == EndGame) KeepOnlyUsedSkins(false);
    else if (loading.type == StartGame && hero) KeepOnlySkins({hero->skinName(), podOf(*hero)}, true);
  });
  hear<Events::GameFlowEnterMenu>([this](auto&) { KeepOnlyUsedSkins(true); });
  hear<Events::TeamMatesUpdatedEvent>([this](auto&) {
    // The end screen of a match needs looks that KeepOnlyUsedSkins would free.
    const bool isInMatch = m_GameFlow && m_GameFlow->isInGameState();
    if (!isInMatch) KeepOnlyUsedSkins(true);
  });
  hear<Events::OpenHeroDetails>(
      [this](const Events::OpenHeroDetails& opened) { KeepOnlyUsedAndHeroSkins(*opened.hero); });
  hear<Meta::LegendsManager::LookMissing>([this](const auto& look) { (void)fetch(look.mesh); });
  co_return;
}

// ---- Which looks are needed

SkinLoader::Names SkinLoader::usedSkins() const {
  Names skins;
  if (!m_LegendManager->havePickedStartHero()) {
    for (const Meta::PlayerLegend* hero : m_LegendManager->GetFirstChooseLegends())
      skins.push_back(hero->startSkinName());
    return skins;
  }
  if (m_LegendManager->selected) skins.push_back(m_LegendManager->selected->skinName());
  for (const Meta::PlayerLegend* hero : m_LegendManager->availableLegends) {
    skins.push_back(hero->skinName());
    skins.push_back(podOf(*hero));
  }
  const Meta::DatabasePlayerInfo* mate = nullptr;
  // Ends at the first place without a team mate, or at once if there is no party. The mate's hero
  // is looked up among the player's own legends, just to get the name of the mesh; an unknown hero
  // is skipped.
  for (int i = 0; m_Party && (mate = m_Party->GetTeamMate(i)); i++)
    if (const Meta::PlayerLegend* hero = m_LegendManager->GetPlayerLegend(mate->selectedHero))
      skins.push_back(hero->GetSkinNameForVariant(mate->selectedSkin));
  return skins;
}

std::string SkinLoader::podOf(const Meta::PlayerLegend& hero) const {
  constexpr auto PODS = Meta::CustomizationsManager::Category::DropPods;
  const Meta::Cosmetic* chosen = m_Customizations->GetCustomization(PODS, hero.dropPadId());
  // A chosen pod that the program doesn't have yet gives way to the default one, so the loader
  // isn't asked for a mesh it can't make.
  return chosen && hasLook(chosen->id) ? chosen->id : m_Customizations->GetDefault(PODS).id;
}

void SkinLoader::KeepOnlyUsedSkins(bool loadNew) {
  const bool isNew = !m_LegendManager->havePickedStartHero();
  KeepOnlySkins(usedSkins(), loadNew || isNew);
  // Must follow KeepOnlySkins, which clears the flag. It is still in time for the loop, which
  // waits for the next frame before it does anything.
  m_InformAllLoaded |= isNew;
}

void SkinLoader::KeepOnlyUsedAndHeroSkins(const Meta::PlayerLegend& hero) {
  Names skins = usedSkins();
  for (const Meta::HeroSkin& skin : hero.allSkins()) skins.push_back(hero.GetSkinNameForVariant(skin.skinVariant));
  KeepOnlySkins(skins, true);
}

void SkinLoader::KeepOnlySkins(const Names& skins, bool loadMissing) {
  m_InformAllLoaded = false;
  const size_t before = m_Skins.size();
  // Also drops names still waiting for their meshes. The loop copes with that, as it searches the
  // map anew in each frame.
  std::erase_if(m_Skins, [&](auto& skin) { return std::find(skins.begin(), skins.end(), skin.first) == skins.end(); });
  if (before > m_Skins.size()) log(std::to_string(before - m_Skins.size()) + " looks unloaded");
  if (!loadMissing) return;
  // try_emplace leaves an existing entry alone, so meshes already made aren't made again.
  for (const std::string& skin : skins) m_Skins.try_emplace(skin);
  if (!m_InProgress) (void)LoadAllRequested();
}

void SkinLoader::LoadSkins(const Names& skins) {
  for (const std::string& skin : skins) m_Skins.try_emplace(skin);
  // A loop already running picks the flag up at its end. If the looks are all there, a new loop
  // finds nothing to do and still publishes AllSkinsLoadComplete.
  m_InformAllLoaded = true;
  if (!m_InProgress) (void)LoadAllRequested();
}

bool SkinLoader::IsSkinLoaded(std::string_view skinName) const {
  auto skin = m_Skins.find(skinName);
  return skin != m_Skins.end() && skin->second.near;
}

// ---- Making the meshes, one after the other

engine::Task<> SkinLoader::LoadAllRequested() {
  constexpr float FAR = 0.44f;  // detail of the meshes for matches, where heroes are small; 1 is the detail of menus
  m_InProgress = true;
  int count = 0;
  while (true) {
    co_await engine::nextFrame();
    // Searched after the wait, not before: other code may have changed m_Skins meanwhile, and an
    // iterator from the last frame could point to an erased entry.
    auto next = std::find_if(m_Skins.begin(), m_Skins.end(), [](auto& skin) { return !skin.second.near; });
    if (next == m_Skins.end()) break;
    const std::string name = next->first;
    if (!engine::Recipes::find(".meshes", name)) {
      engine::logError("#SKIN# missing skin definition for " + name);
      // Without this the search would find the same entry in each frame and the loop would never
      // end.
      m_Skins.erase(next);
      continue;
    }
    next->second = {Mesh::get(name), Mesh::get(name, FAR)};
    count++;
    m_EventAggregator->Publish(OneSkinLoaded{name});
  }
  // Cleared before the events, as is m_InformAllLoaded by the exchange below: a listener that
  // calls LoadSkins then starts a new loop, and its request keeps its own flag.
  m_InProgress = false;
  if (count > 0) log(std::to_string(count) + " looks loaded");
  if (std::exchange(m_InformAllLoaded, false)) m_EventAggregator->Publish(AllSkinsLoadComplete{});
}

// ---- Looks that are newer than the program

// Downloads each look by itself, so that a slow download delays no other one. The player is neither asked nor told.
engine::Task<> SkinLoader::fetch(std::string look) {
  constexpr int64_t LARGEST = 64 << 10;         // bytes; the largest one today has 2000
  constexpr double UNTIL_ANOTHER_ATTEMPT = 60;  // seconds
  // A new entry starts at 0, so the first attempt goes ahead. The reference outlives the wait
  // below, because std::map doesn't move its entries and nothing erases them here.
  double& next = m_NextAttempt[look];
  if (engine::Time::unscaledNow() < next) co_return;
  // Infinity blocks a second download of the same look while this one runs. Afterwards a real time
  // takes its place: a download that ends at second 500 allows the next attempt from 560 on,
  // whether it succeeded or not.
  next = std::numeric_limits<double>::infinity();
  Corvane::Core::AssetsLoader::DownloadArgs args{.debugName = "the look " + look, .askUser = false};
  args.backgroundDownload = true;
  args.largest = LARGEST;
  std::vector<std::string> keys{"Looks/" + look};
  bool isThere = co_await m_AssetsLoader->PreDownload(keys, args);
  next = engine::Time::unscaledNow() + UNTIL_ANOTHER_ATTEMPT;
  // A finished download doesn't prove that the mesh can be made, so its recipe is looked up too;
  // LoadSkins would otherwise just log an error and drop the name.
  if (!isThere || !engine::Recipes::find(".meshes", look)) co_return;
  log(look + " has come");
  LoadSkins({look});
  m_EventAggregator->Publish(*m_LegendManager);  // windows show the heroes anew
}

}  // namespace QV
