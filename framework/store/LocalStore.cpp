/*
 * Implements the platform's store with an HTTP server: each operation becomes a JSON question that
 * ask() sends, and its reply is turned into the types that IAPModule expects. Buying and ending a
 * subscription first publish a sheet and wait until finish() brings the player's decision.
 * Failures to reach the server are thrown, as IPlatformStore demands, except for a purchase that
 * ran into the time limit.
 */
#include "framework/store/LocalStore.h"

#include <chrono>

#include "engine/core/ComponentClass.h"
#include "framework/basics/Cipher.h"
#include "framework/content/config/Json.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/store/StoreRecords.h"

namespace Corvane::Core {

COMPONENT(LocalStore)

engine::Task<StoreReply> LocalStore::ask(std::string operation, StoreQuestion question) {
  // The secret is made once and saved before it is first sent, so later runs ask with the same
  // one.
  if (m_Secret.empty()) {
    StoreUser user = m_PersistenceModule->Load<StoreUser>();
    if (user.secret.empty()) {
      user.secret = randomText();
      m_PersistenceModule->Save(user);
    }
    m_Secret = user.secret;
  }
  question.secret = m_Secret;
  // Without a url of its own, the store waits for that of the environment, to which it adds
  // /store.
  if (url.empty()) co_await engine::until([this] { return !m_Enviroment->url.empty(); });
  HttpRequest request{.url = (url.empty() ? m_Enviroment->url + "/store" : url) + "/" + operation,
                      .body = jsonText(question),
                      .headers = {"Content-Type: application/json"},
                      .timeOut = timeOut,
                      .certificate = m_Enviroment->certificateText()};
  HttpReply answer = co_await httpPost(std::move(request));
  if (answer.status != 200) throw std::runtime_error("the store answers " + std::to_string(answer.status));
  StoreReply reply;
  readJsonText(answer.body, reply);
  // Only Purchase() can pass the error on, as a StoreFailure. For other operations it has to be
  // thrown, or a refusal would look like an empty reply.
  if (reply.error && operation != "buy") throw std::runtime_error("the store refuses " + operation);
  co_return reply;
}

engine::Task<std::vector<StoreItem>> LocalStore::fetchProducts(std::vector<std::string> ids) {
  StoreQuestion question{.ids = std::move(ids)};
  StoreReply reply = co_await ask("products", std::move(question));
  co_return reply.products;
}
engine::Task<std::vector<StoreOrder>> LocalStore::fetchPurchases() {
  StoreQuestion question;
  StoreReply reply = co_await ask("orders", question);
  co_return reply.orders;
}

engine::Task<StoreAnswer> LocalStore::Purchase(StoreItem item) {
  ShowStoreSheet sheet{item};
  const bool isSure = co_await askPlayer(sheet);
  if (!isSure) co_return StoreAnswer{{}, StoreFailure::UserCancelled};
  StoreQuestion question{.product = item.id};
  StoreReply reply;
  // Started after the sheet has closed, so the player's thinking time doesn't count.
  const auto start = std::chrono::steady_clock::now();
  try {
    reply = co_await ask("buy", question);
  } catch (...) {
    // An early failure is thrown on, and BuyProductID() then looks for a paid order at once. After
    // the full time limit, the purchase is reported as pending instead.
    if (std::chrono::steady_clock::now() - start < std::chrono::duration<double>(timeOut)) throw;
    reply.error = int(StoreFailure::ExistingPurchasePending);  // perhaps the store is only slow
  }
  co_return StoreAnswer{reply.order, StoreFailure(reply.error.value_or(int(StoreFailure::Unknown)))};
}
engine::Task<> LocalStore::confirm(std::string receipt) {
  StoreQuestion question{.receipt = receipt};
  co_await ask("confirm", question);
}

engine::Task<> LocalStore::askToEnd(std::string product) {
  if (product.empty()) {
    const std::vector<StoreOrder> orders = co_await fetchPurchases();
    const auto running = std::ranges::find(orders, IAPProductType::subscription, &StoreOrder::type);
    if (running != orders.end()) product = running->product;
  }
  std::vector<std::string> ids{product};
  const std::vector<StoreItem> found = co_await fetchProducts(std::move(ids));
  // If the product isn't found, the sheet still appears, with an empty item, but nothing is ended
  // whatever the player answers.
  ShowStoreSheet sheet{found.empty() ? StoreItem() : found.front(), true};
  const bool isSure = co_await askPlayer(sheet);
  if (!isSure || found.empty()) co_return;
  StoreQuestion question{.product = product};
  co_await ask("end", question);
}

engine::Task<bool> LocalStore::askPlayer(ShowStoreSheet sheet) {
  // Ends an earlier sheet that still waits, as if the player had declined, before its promise is
  // replaced.
  m_Answer.complete(false);
  m_Answer = {};
  // Taken before Publish(), because a listener may call finish() right away, and kept here,
  // because a later sheet replaces m_Answer.
  engine::Task<bool> answer = m_Answer.task();
  Publish(sheet);
  co_return co_await answer;
}
void LocalStore::finish(bool isSure) { m_Answer.complete(isSure); }

}  // namespace Corvane::Core
