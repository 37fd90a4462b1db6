#pragma once
#include "framework/modules/PersistenceModule.h"
#include "framework/store/IAPModule.h"

namespace Corvane::Core {

class ServerEnviroment;
struct StoreQuestion;
struct StoreReply;

// An event: the local store has a question for the player. The window that shows it answers by LocalStore::finish().
struct ShowStoreSheet {
  // The product to buy, or the subscription to end. An empty id means: the player has no subscription to end.
  StoreItem item;
  bool isSubscribed = false;  // false: asks whether to buy `item`; true: whether to end it
};

// Stands in for a phone's store. The game server's program also acts as the store (servers/store), which knows its user
// by a secret of this device.
class LocalStore : public BaseModule, public IPlatformStore {
 public:
  NEEDS(m_PersistenceModule, m_Enviroment)
  void finish(bool isSure);  // whether the player agrees to what ShowStoreSheet asked; a second call has no effect

  engine::Task<std::vector<StoreItem>> fetchProducts(std::vector<std::string> ids) override;
  engine::Task<std::vector<StoreOrder>> fetchPurchases() override;
  engine::Task<StoreAnswer> Purchase(StoreItem item) override;
  engine::Task<> confirm(std::string receipt) override;
  void manageSubscriptions(std::string product) override { (void)askToEnd(std::move(product)); }

  std::string url;      // empty: /store at the game server's address
  double timeOut = 10;  // in seconds
  FIELDS(url, timeOut)

 private:
  engine::Task<StoreReply> ask(std::string operation, StoreQuestion question);
  engine::Task<bool> askPlayer(ShowStoreSheet sheet);
  engine::Task<> askToEnd(std::string product);

  engine::Ref<PersistenceModule> m_PersistenceModule;
  engine::Ref<ServerEnviroment> m_Enviroment;
  std::string m_Secret;
  engine::Completion<bool> m_Answer;
};

}  // namespace Corvane::Core
