/*
 * Answers a store's requests from one table of orders and a catalogue passed in with each call.
 * answer() parses the body, finds the operation by name and calls its method, which returns the
 * reply or throws Refused. Nothing runs when a subscription renews: its periods are worked out
 * from the order's times whenever it is read. The methods share the column order of ORDER, and
 * told() gives orders the same form in each reply.
 */
#include "servers/store/StoreServer.h"

#include <algorithm>

#include "framework/basics/Cipher.h"
#include "tools/json/json.h"

using Corvane::Core::randomText;

namespace {
constexpr int64_t DAY = 86400;

enum FailureCode { UNAVAILABLE = 2, OWNED = 6, UNKNOWN = 10 };  // as stores number them
struct Refused {
  FailureCode code;
};

// The product's row in the catalogue. "offer.hero.*" is the row of each hero's offer.
const nlohmann::json* rowOf(const nlohmann::json& catalogue, const std::string& id) {
  const auto found = std::ranges::find_if(catalogue.at("products"), [&](const nlohmann::json& row) {
    std::string wanted = row.at("id");
    const bool isAny = wanted.ends_with('*');
    if (isAny) wanted.pop_back();
    return isAny ? id.starts_with(wanted) && id.size() > wanted.size() : id == wanted;
  });
  return found == catalogue.at("products").end() ? nullptr : &*found;
}
}  // namespace

// What a method gets of one request. It refers to the caller's catalogue and so must not outlive
// answer(). A field of the wrong type makes json throw, which answer() turns into UNKNOWN.
struct StoreServer::Asked {
  json fields;
  int64_t now;
  const json& catalogue;
  std::string text(const char* name) const { return fields.value(name, std::string()); }
  std::string user() const {
    if (text("secret").size() < 16) throw Refused{UNKNOWN};
    return Corvane::Core::sha256(text("secret"));  // whoever reads the database learns no secret
  }
};

struct StoreServer::Operation {
  std::string_view name;
  json (StoreServer::*answer)(const Asked& asked);
};
const StoreServer::Operation StoreServer::OPERATIONS[] = {
    {"products", &StoreServer::products},  // the products of "ids" that are sold
    {"buy", &StoreServer::buy},            // the player has said yes: a new order
    {"orders", &StoreServer::orders},      // unconfirmed ones, and subscriptions that run
    {"confirm", &StoreServer::confirm},    // he has got what he paid for
    {"end", &StoreServer::end},            // the player cancels a subscription: it runs until the paid period is over
};

StoreServer::StoreServer(Database& database) : m_Database(database) {
  m_Database.run(
      "CREATE TABLE IF NOT EXISTS storeOrders (receipt TEXT PRIMARY KEY, user TEXT, product TEXT, type TEXT, price "
      "REAL, currency TEXT, bought INTEGER, days INTEGER, trial INTEGER, ended INTEGER, confirmed INTEGER)");
}

std::string StoreServer::answer(const std::string& operation, const std::string& body, int64_t now,
                                const json& catalogue) {
  // Kept only once the operation has returned, so a request that throws halfway never reaches
  // keep().
  Database::Change change(m_Database);
  json reply;
  try {
    const auto known = std::ranges::find(OPERATIONS, operation, &Operation::name);
    const Asked asked{json::parse(body), now, catalogue};
    if (known == std::end(OPERATIONS) || !asked.fields.is_object()) throw Refused{UNKNOWN};
    reply = (this->*known->answer)(asked);
    change.keep();
  } catch (const Refused& refused) {
    reply = {{"error", refused.code}};
  } catch (const json::exception&) {
    reply = {{"error", UNKNOWN}};
  }
  // Stands outside the try, where a strict dump would throw on text that is not UTF-8; such bytes
  // are replaced instead.
  return reply.dump(-1, ' ', false, json::error_handler_t::replace);
}

// 1.99 becomes "1,99 €" for EUR and "1,99 USD" for USD.
static std::string written(double price, const std::string& currency) {
  char text[32];
  std::snprintf(text, sizeof text, "%.2f", price);
  std::string all = text;
  std::ranges::replace(all, '.', ',');
  return all + " " + (currency == "EUR" ? "€" : currency);
}

// The first period of a player's first subscription is free.
bool StoreServer::hadSubscription(const std::string& user) {
  return !m_Database.value("SELECT receipt FROM storeOrders WHERE user = ? AND type = 'subscription'", {user}).empty();
}

nlohmann::json StoreServer::products(const Asked& asked) {
  constexpr size_t MOST_IDS = 1000;
  if (asked.fields.at("ids").size() > MOST_IDS) throw Refused{UNKNOWN};
  const bool beginsFree = !hadSubscription(asked.user());
  json found = json::array();
  // Ids without a row are left out, so the reply can be shorter than the request.
  for (const json& id : asked.fields.at("ids"))
    if (const json* row = rowOf(asked.catalogue, id)) {
      json product = *row;
      // The row's own id may be a pattern such as "offer.hero.*"; the device gets back the id it
      // asked for.
      product["id"] = id;
      product["currency"] = asked.catalogue.at("currency");
      product["localizedPrice"] = written(row->at("price"), product["currency"]);
      if (beginsFree && row->value("type", "") == "subscription") product["freeDays"] = row->at("days");
      found.push_back(product);
    }
  return {{"products", found}};
}

// How many periods of a subscription have begun. Each begins when the former one has ended.
static int64_t periodsOf(const Database::Row& order, int64_t now) {
  const int64_t bought = std::stoll(order[5]), length = std::stoll(order[6]) * DAY, ended = std::stoll(order[8]);
  const int64_t until = ended > 0 ? std::min(ended, now) : now;
  return length > 0 ? (until - bought) / length + 1 : 0;
}
static int64_t endOf(const Database::Row& order, int64_t now) {
  return std::stoll(order[5]) + periodsOf(order, now) * std::stoll(order[6]) * DAY;
}
// The methods read these columns by index, from 0 for receipt to 9 for confirmed. A new column
// belongs at the end, or the indices in periodsOf(), endOf(), told(), buy() and orders() must move
// too.
static constexpr char ORDER[] =
    "SELECT receipt, product, type, price, currency, bought, days, trial, ended, confirmed FROM storeOrders ";
static nlohmann::json told(const Database::Row& order, int64_t now) {
  return {{"receipt", order[0]},
          {"product", order[1]},
          {"type", order[2]},
          {"price", std::stod(order[3])},
          {"currency", order[4]},
          {"bought", std::stoll(order[5])},
          {"expires", endOf(order, now)},
          {"trial", order[7] == "1" && periodsOf(order, now) == 1},
          {"confirmed", order[9] == "1"}};
}

nlohmann::json StoreServer::buy(const Asked& asked) {
  const std::string product = asked.text("product"), user = asked.user(), now = std::to_string(asked.now);
  const json* row = rowOf(asked.catalogue, product);
  if (!row) throw Refused{UNAVAILABLE};
  const std::string type = row->value("type", "consumable");
  for (const Database::Row& former : m_Database.rows((std::string(ORDER) + "WHERE user = ?").c_str(), {user})) {
    const bool isSame = former[1] == product,
               isRunning = type == "subscription" && endOf(former, asked.now) > asked.now;
    // The same product is refused if it is bought for good, if its subscription still runs, even a
    // cancelled one, or if an earlier order waits for confirm(). A consumable can be bought again
    // once it is confirmed.
    if (isSame && (type == "nonConsumable" || isRunning || former[9] == "0")) throw Refused{OWNED};
  }
  const std::string receipt = randomText();
  // Asked before the INSERT, as the new order would itself count as a former subscription.
  const bool isTrial = type == "subscription" && !hadSubscription(user);
  m_Database.run("INSERT INTO storeOrders VALUES (?, ?, ?, ?, ?, ?, CAST(? AS INTEGER), CAST(? AS INTEGER), ?, 0, 0)",
                 {receipt, user, product, type, row->at("price").dump(), asked.catalogue.at("currency"), now,
                  std::to_string(row->value("days", 0)), isTrial ? "1" : "0"});
  return {
      {"order", told(m_Database.rows((std::string(ORDER) + "WHERE receipt = ?").c_str(), {receipt}).at(0), asked.now)}};
}

nlohmann::json StoreServer::orders(const Asked& asked) {
  json all = json::array();
  for (const Database::Row& order : m_Database.rows((std::string(ORDER) + "WHERE user = ?").c_str(), {asked.user()}))
    if (order[9] == "0" || endOf(order, asked.now) > asked.now) all.push_back(told(order, asked.now));
  return {{"orders", all}};
}

// Needs both the receipt and its user. A receipt that doesn't fit changes nothing, and the reply
// is {} all the same; confirming twice does no harm.
nlohmann::json StoreServer::confirm(const Asked& asked) {
  m_Database.run("UPDATE storeOrders SET confirmed = 1 WHERE receipt = ? AND user = ?",
                 {asked.text("receipt"), asked.user()});
  return json::object();
}
nlohmann::json StoreServer::end(const Asked& asked) {
  // "ended = 0" keeps the first cancellation. Otherwise, cancelling 30 days from day 0 on day 10
  // and again on day 45 would move the end from day 30 to day 60.
  m_Database.run("UPDATE storeOrders SET ended = CAST(? AS INTEGER) WHERE user = ? AND product = ? AND ended = 0",
                 {std::to_string(asked.now), asked.user(), asked.text("product")});
  return json::object();
}

nlohmann::json StoreServer::payment(Database& database, const std::string& receipt, int64_t now) {
  const auto found = database.rows((std::string(ORDER) + "WHERE receipt = ?").c_str(), {receipt});
  return found.empty() ? json::object() : told(found[0], now);
}
