#include "framework/accounts/EmptyAccount.h"

#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/basics/AsyncTools.h"
#include "framework/basics/Cipher.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/modules/PersistenceModule.h"

namespace Corvane::Core {

template <class Each> void fields(EmptyAccount::AccountData& r, Each each) { each("token", r.token); }
JSON_RECORD(EmptyAccount::AccountData)

EmptyAccount::EmptyAccount(PersistenceModule& module) : m_PersistanceModule(module) {}

// The time and the number let people tell players' tokens apart; the random text after them keeps others from guessing
// a token.
static std::string newToken() {
  char text[48];
  std::snprintf(text, sizeof text, "%lld-%05d-", static_cast<long long>(engine::Time::date()),
                engine::Random::between(0, 100000));
  return text + randomText();
}

engine::Task<std::string> EmptyAccount::GetLoginToken() const {
  engine::Ref<PersistenceModule> store = m_PersistanceModule;  // the EmptyAccount may be gone before its task ends
  while (!store->WasInitialized()) co_await AsyncTools::Wait(100, true);
  auto data = store->Load<AccountData>();
  if (data.token.empty()) {
    data.token = newToken();
    store->Save(data);
  }
  co_return data.token;
}

engine::Task<bool> EmptyAccount::CheckAndRecreateAccount() const {
  co_await AsyncTools::Wait(100, true);
  co_return true;
}

}  // namespace Corvane::Core
