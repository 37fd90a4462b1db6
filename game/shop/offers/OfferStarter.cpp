/*
 * Listens for events around the player and starts the special offers that fit them. For each
 * event, OnTrigger gathers the player's state into one OfferOccasion and goes through all rows of
 * OfferPacks. tryStart settles whom or what a row's offer is about, TryStartOffer tests the row's
 * conditions, and StartOffer asks the server. A pack that the server grants goes to OffersManager
 * and then comes back to OnTrigger as an event of its own, so that one offer can bring on another.
 */
#include "game/shop/offers/OfferStarter.h"

#include <random>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/HeroTables.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/ShopRequests.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Meta {
using VariantType = OfferVariantData::VariantType;

COMPONENT(OfferStarter)

static constexpr std::string_view CURRENCY_VARIANT = "currency";  // followed by a list: currency["Gold", "Bucks"]

engine::Task<> OfferStarter::InitAsync() {
  // Events derived from TriggerEventBase are taken as they are. The types below are first wrapped
  // in Heard, so that OnTrigger can treat them alike.
  hear<Events::TriggerEventBase>([this](const Events::TriggerEventBase& event) { OnTrigger(event); });
  hearAsWell<Events::LevelUp>();
  hearAsWell<Events::CurrencySpended>();
  hearAsWell<Events::NotEnoughCurrency>();
  hearAsWell<Events::PurchaseAnalyticEvent>();
  co_return;
}

bool OfferStarter::isHuntOn() const {
  return std::ranges::any_of(m_LiveEvents, [](const ILiveEvent* events) {
    return std::ranges::any_of(events->running(),
                               [](const LiveEventCard& card) { return card.type == SocialEventType::ScavengerHunt; });
  });
}

void OfferStarter::OnTrigger(const Events::TriggerEventBase& event) {
  if (!event.isValid()) return;
  const OfferOccasion at{.event = event,
                         .now = m_PlayerManager->serverTime.currentTimeStamp(),
                         .offers = m_Offers->record(),
                         .starting = m_Starting,
                         .player = m_PlayerManager->data,
                         .heroes = *m_LegendsManager,
                         .shop = *m_ShopManager,
                         .haveScavengerHunt = isHuntOn()};
  for (const OfferPacksRow& row : m_LegendsManager->tables().need<OfferPacks>().rows) {
    // All rows share this one event, and TryStartHeroOffer moves its hero pointer on. Without the
    // reset, a row would begin at the hero where the row before it stopped.
    event.ResetHeroPointer();
    tryStart(row, at);
  }
}

// ---- For which hero, currency or weapon an offer begins

bool OfferStarter::tryStart(const OfferPacksRow& row, const OfferOccasion& at) {
  if (isBlank(row.Variant)) return TryStartOffer(row, nullptr, at);
  // Compared by its beginning, because the list of currencies follows in the same cell. The other
  // words must match in full, and an unknown word starts nothing.
  if (row.Variant.starts_with(CURRENCY_VARIANT)) return TryStartCurrencyOffer(row, at);
  if (row.Variant == "hero") return TryStartHeroOffer(row, at);
  if (row.Variant == "heroWeapon") return TryStartHeroWeaponOffer(row, at);
  if (row.Variant == "implicit-hero") return tryStartImplicitHeroOffer(row, at);
  return false;
}

bool OfferStarter::TryStartCurrencyOffer(const OfferPacksRow& row, const OfferOccasion& at) {
  std::vector<std::string> currencies;
  // Cutting off the word leaves a JSON list: currency["Gold", "Bucks"] becomes ["Gold", "Bucks"].
  // An event about Bucks then gets the index 1, and one about a currency outside the list starts
  // nothing.
  readJsonText(std::string_view(row.Variant).substr(CURRENCY_VARIANT.size()), currencies);
  const std::string name(Wallet::nameOf(Server::Currency(at.event.GetCurrency())));
  const auto place = std::ranges::find(currencies, name);
  if (place == currencies.end()) return false;
  const OfferVariantData variant{VariantType::Currency, name, int(place - currencies.begin())};
  return TryStartOffer(row, &variant, at);
}

// The event may have several heroes, such as those who killed the player in a battle: the offer is about the first who
// fits.
bool OfferStarter::TryStartHeroOffer(const OfferPacksRow& row, const OfferOccasion& at) {
  do {
    const PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(at.event.GetEventHero());
    // In a do-while loop, `continue` jumps to the condition, so the event still moves on to its
    // next hero.
    if (!hero || !hero->isAllowedForOffers()) continue;
    const OfferVariantData variant{VariantType::Hero, hero->definitionName(), 0, int(hero->rarity())};
    if (TryStartOffer(row, &variant, at)) return true;
  } while (at.event.MoveToNextHero());
  return false;
}

bool OfferStarter::TryStartHeroWeaponOffer(const OfferPacksRow& row, const OfferOccasion& at) {
  const PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(at.event.GetEventHero());
  if (!hero) return false;
  std::mt19937 chance(uint32_t(engine::Random::between(0, INT32_MAX)));
  // A copy, because the shuffle must not reorder the hero's configuration. The random order varies
  // which weapon is tried first, and any_of stops at the first that starts, so one event begins at
  // most one weapon offer per row.
  std::vector<std::string> weapons = hero->getConfig().OfferWeapons;
  std::ranges::shuffle(weapons, chance);
  return std::ranges::any_of(weapons, [&](const std::string& weapon) {
    const OfferVariantData variant{VariantType::HeroWeapon, hero->definitionName() + "-" + weapon, 0,
                                   int(hero->rarity())};
    return TryStartOffer(row, &variant, at);
  });
}

bool OfferStarter::tryStartImplicitHeroOffer(const OfferPacksRow& row, const OfferOccasion& at) {
  // The hero's name is what follows the last dash: "HeroBundle-Summer-Ajax" gives "Ajax". An id
  // without a dash, or with its only dash at the front, names nobody.
  const size_t sign = row.OfferId.rfind('-');
  const PlayerLegend* hero =
      sign == row.OfferId.npos || sign == 0 ? nullptr : m_LegendsManager->GetPlayerLegend(row.OfferId.substr(sign + 1));
  if (!hero) return false;
  // The last value sets isImplicit: the conditions still see the hero, but sentVariant is empty,
  // so the pack is requested and recorded under its pack id alone.
  const OfferVariantData variant{VariantType::Hero, hero->definitionName(), 0, int(hero->rarity()), true};
  return TryStartOffer(row, &variant, at);
}

// ---- Whether it begins

bool OfferStarter::TryStartOffer(const OfferPacksRow& row, const OfferVariantData* variant, const OfferOccasion& at) {
  const std::string sentVariant = variant ? variant->sentVariant() : "";
  // Looked up by the variant that was sent, since the record keeps packs under that. A pack whose
  // time is over doesn't stand in the way, and addOffer will replace it.
  const OfferPackDataRaw* former = at.offers.GetOffer(row.OfferId, sentVariant);
  if (former && former->isRunning(at.now)) return false;
  // Each restriction must agree, but of the triggers below one is enough. A row without triggers
  // therefore never starts here.
  for (const auto& restriction : SpecialOfferRestriction::CreateFromConfigs(row.Restrictions.text))
    if (restriction.IsNotAllowed(variant, at, row.OfferId)) return false;
  std::string data;
  for (const auto& trigger : SpecialOfferTrigger::CreateFromConfigs(row.Triggers.text)) {
    if (!trigger.IsPassed(variant, at, data)) continue;
    engine::logInfo("#OFFERS# " + trigger.ToString() + " is passed for offer " + row.OfferId + " " + sentVariant);
    (void)StartOffer(row.OfferId, sentVariant, data);
    // Tells that the conditions were met, not that the server agreed: its answer comes later.
    // Callers stop trying further heroes or weapons all the same.
    return true;
  }
  return false;
}

// The strings are taken by value because the task goes on after TryStartOffer has returned and its
// local strings are gone.
engine::Task<> OfferStarter::StartOffer(std::string packId, std::string variant, std::string triggerData) {
  const OfferPackDataRaw wanted{.packId = packId, .variantId = variant};
  // Until the server answers, the pack is in no record, so a second event would pass the check for
  // a former pack. This list keeps it from being requested twice.
  if (std::ranges::find(m_Starting, wanted) != m_Starting.end()) co_return;
  m_Starting.push_back(wanted);
  auto start = std::make_shared<Server::StartSpecialOfferAction>(packId, variant, triggerData);
  co_await m_ServerModule->LoadRequest(start);
  // Removed before the result is looked at, so that a refused pack can be tried again at a later
  // event.
  std::erase(m_Starting, wanted);
  if (!start->isSuccess()) co_return;
  m_Offers->addOffer(start->serverResult->offer.as<OfferPackDataRaw>());
  // Comes after addOffer, so that the conditions of the other rows already see the new pack among
  // the offers.
  OnTrigger(OfferTriggered(wanted.fullId()));
}

}  // namespace QV::Meta
