/*
 * Keeps the upgrade discounts that the server sends, works out which of them hold now and for
 * which hero, and publishes events when one starts or ends. After a load, OnLoaded empties
 * whatever isn't an upgrade frenzy, and FixFtue adds the player's own first one. Lookups go
 * through isRunning, so an entry that is over may stay in the map without being offered. While the
 * player is in the menu, ExpireCheck watches the clock. What he has already seen is kept apart, in
 * m_Events.
 */
#include "game/progression/frenzy/FrenzyManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "framework/server/ReplyRecord.h"
#include "framework/texts/NumberFormatting.h"
#include "game/flow/events/FlowEvents.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

COMPONENT(FrenzyManager)

template <class Each> void fields(FrenzyUpgrade& r, Each each) {
  // The key isn't among these fields: it is the entry's name in the map, and OnLoaded copies it
  // from there.
  each("$type", r.type);
  each("endTime", r.endTime);
  each("percentDiscount", r.discount);
  each("limit", r.limitCode);
}
template <class Each> void fields(FrenzyDataRaw::NextFrenzy& r, Each each) {
  each("type", r.type);
  each("time", r.startTime);
}
template <class Each> void fields(FrenzyDataRaw& r, Each each) {
  each("ftue", r.ftueFrenzy);
  each("frenzies", r.allFrenzies);
  each("next", r.next);
}
template <class Each> void fields(PlayerEventsDataRaw& r, Each each) {
  each("eut", r.eventSlotUnlockTime);
  each("st", r.shownTime);
}
JSON_RECORD(FrenzyDataRaw)
JSON_RECORD(PlayerEventsDataRaw)

// ---- A frenzy

FrenzyUpgrade::SubType FrenzyUpgrade::GetSubType() const {
  // The first letter decides: "c-Brute" is Class, "r-epic" is Rarity, and an empty or any other
  // code is Any.
  return limitCode.starts_with('c') ? SubType::Class : limitCode.starts_with('r') ? SubType::Rarity : SubType::Any;
}

bool FrenzyUpgrade::IsValid(const PlayerLegend& hero) const {
  if (limitCode.empty()) return true;
  if (GetSubType() == SubType::Class) return hero.getConfig().Class == limit();
  // The rarity's name gets a small first letter before it is compared, because limits are written
  // like "epic". A code that is neither empty nor one of a class or rarity fits no hero.
  std::string rarity(nameOf(hero.rarity()));
  rarity[0] = char(std::tolower(rarity[0]));
  return GetSubType() == SubType::Rarity && rarity == limit();
}

std::string FrenzyUpgrade::GetTitle(const LocalizationModule& localization) const {
  return localization.LocalizeFormat("ID_XFrenzy", localization.Localize("ID_Upgrade"));
}

std::string FrenzyUpgrade::GetDescription(const LocalizationModule& localization) const {
  using namespace DataPresets;
  const std::string percent = NumberFormatting::FormatPercent(discount);
  std::string value = limit();
  // The other way round than in IsValid: "epic" becomes "Epic", so that it can be found among the
  // names of the enum.
  if (!value.empty()) value[0] = char(std::toupper(value[0]));
  const auto whose = [&](const std::string& name, engine::Color color) {
    return Graphic::ColorPreset::ColorText(localization.Localize(name), color);
  };
  // The name and the kind of limit must both match; otherwise the general text at the end is used.
  if (const auto heroClass = named<HeroClass>(value); heroClass && GetSubType() == SubType::Class) {
    const auto& look = preset<HeroClassPreset>(*heroClass);
    return localization.LocalizeFormat("ID_FrenzyUpgradeHeroClassDesc", whose(look.classNameLoc, look.classColor),
                                       percent);
  }
  if (const auto rarity = named<Rarity>(value); rarity && GetSubType() == SubType::Rarity) {
    const auto& look = preset<RarityPreset>(*rarity);
    return localization.LocalizeFormat("ID_FrenzyUpgradeHeroRarityDesc", whose(look.nameLocalization, look.textColor),
                                       percent);
  }
  return localization.LocalizeFormat("ID_FrenzyUpgradeAnyDesc", percent);
}

// ---- Which frenzies there are

void FrenzyManager::Construct(PlayerManager& playerManager) {
  playerManager.AddDataObject<PlayerEventsDataRaw>(m_Events, "playerData/eventsData");
  receive(playerManager, "frenzies");
}

engine::Task<> FrenzyManager::InitAsync() {
  hear<Events::EventsFeatureUnlocked>([this](auto&) {
    // The unlock time comes first, because FixFtue counts the first frenzy's end from it.
    // Listeners are told last, so that they already find the new entry.
    m_Events.data().eventSlotUnlockTime = now();
    FixFtue();
    tell({.anyStarted = true});
  });
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    // A check that still runs is stopped before the next one starts, so that an ending isn't
    // reported twice.
    m_Check.stop();
    m_Check = start(ExpireCheck());
  });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_Check.stop(); });
  co_return;
}

void FrenzyManager::tell(const Events::FrenzyChangedEvent& change) {
  m_EventAggregator->Publish(change);
  m_EventAggregator->Publish(Events::LiveEventsChanged());
}

void FrenzyManager::OnLoaded() {
  // Entries of other types stay in the map as empty optionals, so whoever walks through it has to
  // test each one before use, as isRunning does.
  for (auto& [key, frenzy] : m_RawData.allFrenzies)
    if (frenzy && frenzy->type == int(FrenzyType::Upgrade)) frenzy->key = key;
    else frenzy.reset();
  if (m_RawData.next && m_RawData.next->type != int(FrenzyType::Upgrade)) m_RawData.next.reset();
  FixFtue();
}

// Turns the first frenzy's endTime from a length of time into a point in time, and adds it to the others.
void FrenzyManager::FixFtue() {
  // Finding FTUE_KEY in the map means that the work is done. The sum is made on a copy, so
  // ftueFrenzy keeps its length of time and a second call can't add the unlock time twice. With an
  // unlock at 1,000,000 and a length of 86,400, the frenzy ends at 1,086,400; from that second on
  // it isn't added any more.
  if (!m_RawData.ftueFrenzy || !isUnlocked() || m_RawData.allFrenzies.contains(FrenzyDataRaw::FTUE_KEY)) return;
  FrenzyUpgrade frenzy = *m_RawData.ftueFrenzy;
  frenzy.key = FrenzyDataRaw::FTUE_KEY;
  frenzy.endTime += m_Events.data().eventSlotUnlockTime;
  if (frenzy.type == int(FrenzyType::Upgrade) && now() < frenzy.endTime)
    m_RawData.allFrenzies[frenzy.key] = std::move(frenzy);
}

int64_t FrenzyManager::now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }
bool FrenzyManager::isUnlocked() const { return m_Modes->IsUnlocked(PlayerModeSlotsRaw::EVENT_GROUP); }
bool FrenzyManager::isRunning(const std::optional<FrenzyUpgrade>& frenzy) const {
  // The end itself is excluded: with endTime 100, a frenzy runs at 99 and is over at 100.
  // ExpireCheck uses the same border.
  return frenzy && isUnlocked() && now() < frenzy->endTime;
}
int FrenzyManager::secondsToEnd(const FrenzyUpgrade& frenzy) const {
  return m_PlayerManager->serverTime.secondsUntil(frenzy.endTime);
}

const FrenzyUpgrade* FrenzyManager::GetBestUpgradeFrenzy(const PlayerLegend* hero) const {
  const FrenzyUpgrade* best = nullptr;
  for (const auto& [key, frenzy] : m_RawData.allFrenzies) {
    if (!isRunning(frenzy) || (hero && !frenzy->IsValid(*hero))) continue;
    // Pairs compare by discount first and by end second: (30, 500) beats (20, 900), and (30, 700)
    // beats (30, 500). If both are equal, the smaller key stays, as the map is sorted by key.
    const auto worth = [](const FrenzyUpgrade& one) { return std::pair(one.discount, one.endTime); };
    if (!best || worth(*frenzy) > worth(*best)) best = &*frenzy;
  }
  // This points into the map, so it must not be kept longer than the entry lives there.
  return best;
}
std::optional<IUpgradeFrenzies::Frenzy> FrenzyManager::GetBestUpgradeFrenzy(const PlayerLegend& hero) const {
  const FrenzyUpgrade* best = GetBestUpgradeFrenzy(&hero);
  return best ? std::optional(Frenzy{best->key, best->discount}) : std::nullopt;
}
const FrenzyUpgrade* FrenzyManager::GetFrenzy(const std::string& key) const {
  const auto found = m_RawData.allFrenzies.find(key);
  return found != m_RawData.allFrenzies.end() && isRunning(found->second) ? &*found->second : nullptr;
}

// ---- Which frenzies the player has seen

bool FrenzyManager::wasShown(const FrenzyUpgrade& frenzy) const {
  const auto shown = m_Events.data().shownTime.find(frenzy.fullId());
  // The end is compared too, so a frenzy that comes back under the same key with a new end counts
  // as unseen.
  return shown != m_Events.data().shownTime.end() && shown->second == frenzy.endTime;
}
const FrenzyUpgrade* FrenzyManager::GetUnseenFrenzy() const {
  for (const auto& [key, frenzy] : m_RawData.allFrenzies)
    if (isRunning(frenzy) && !wasShown(*frenzy)) return &*frenzy;
  return nullptr;
}
void FrenzyManager::SetFrenzyShown(const FrenzyUpgrade& frenzy) {
  // Without this, each further call for the same frenzy would send the command and wake the
  // listeners again.
  if (wasShown(frenzy)) return;
  m_Events.data().shownTime[frenzy.fullId()] = frenzy.endTime;
  m_ServerModule->BufferAction(Server::EventShownCommand(frenzy.fullId(), frenzy.endTime));
  m_EventAggregator->Publish(Events::LiveEventsChanged());
}

engine::Task<bool> FrenzyManager::Show() {
  const FrenzyUpgrade* frenzy = GetUnseenFrenzy();
  // This only asks for the dialog. The frenzy stays unseen, and isDue stays true, until
  // SetFrenzyShown is called or the frenzy ends.
  if (frenzy) m_EventAggregator->Publish(Events::OpenFrenzy{frenzy->key});
  co_return frenzy;
}

std::vector<LiveEventCard> FrenzyManager::running() const {
  // No hero is given, so the one card shows the best frenzy of all, even if it is limited to a
  // class or rarity.
  const FrenzyUpgrade* best = GetBestUpgradeFrenzy(nullptr);
  if (!best) return {};
  // The card's action holds a copy of the key and not the pointer, because the frenzy may be gone
  // when the action is called.
  return {{.type = SocialEventType::Frenzy,
           .id = best->fullId(),
           .name = best->GetTitle(*m_Localization),
           .shortName = "−" + NumberFormatting::FormatPercent(best->discount),
           .text = best->GetDescription(*m_Localization),
           .mesh = "treasure-Bucks",
           .endTimestamp = best->endTime,
           .open = [this, key = best->key] { m_EventAggregator->Publish(Events::OpenFrenzy{key}); }}};
}

// ---- What comes and goes

engine::Routine FrenzyManager::ExpireCheck() {
  constexpr float OFTEN = 0.25f;  // seconds between two checks
  // The client asks for new data this many seconds after a frenzy's start, so that the server surely has it.
  constexpr int64_t ASK_AFTER = 5;
  // Counting starts now, so frenzies that were over before this check began aren't reported.
  int64_t last = now();
  for (int64_t askedFor = 0;;) {
    co_await engine::unscaledSeconds(OFTEN);
    const int64_t time = now();
    // Looks for ends after the last check and up to this one. With an end at 100, checks at 99 and
    // 100 report it; the following one starts from 100 and doesn't report it again.
    const bool isAnyOver = std::ranges::any_of(m_RawData.allFrenzies, [&](const auto& one) {
      return one.second && last < one.second->endTime && one.second->endTime <= time;
    });
    last = time;
    if (isAnyOver && isUnlocked()) tell({.anyEnded = true});
    const auto& next = m_RawData.next;
    // For a start at 200, the first refresh is planned at 206, the first second beyond the delay.
    // askedFor then keeps the following rounds from planning another for the same start, even if
    // the new data still names it.
    if (!next || next->startTime == askedFor || next->startTime + ASK_AFTER >= time) continue;
    askedFor = next->startTime;
    m_PlayerManager->planQuietRefresh();
  }
}

std::vector<LocalNotificationDefinition> FrenzyManager::ScheduleNotifications(bool allowed) {
  // A start that has passed gives no notification, so the delay below is at least one second.
  if (!allowed || !isUnlocked() || !m_RawData.next || m_RawData.next->startTime <= now()) return {};
  return {LocalNotificationDefinition::in(m_RawData.next->startTime - now(), "UpgradeFrenzy")};
}

}  // namespace QV::Meta
