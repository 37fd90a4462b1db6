/*
 * Prints the state of the account module, refreshed in each frame, and offers operations that
 * link, switch, unlink and sign out. These wait for the Authentication service and then write
 * their outcome to m_Told. Server errors go to the same label, so a newer message replaces the one
 * before. The latest error is also kept in m_Error, and the button for trying again is visible as
 * long as it is there.
 */
#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "framework/accounts/Authentication.h"
#include "framework/server/ServerError.h"

namespace QV::Gui {
using namespace engine;
using namespace Corvane::Core;

// Shows who is signed in on this device, to help with a player's problem. If the server reports an error, a button
// tries the request again.
class AccountsPage : public Component {
 public:
  NEEDS(m_Accounts)
  void Construct(EventAggregator& events) {
    events.Subscribe<ServerError>(this, [this](const ServerError& error) {
      m_Error = error;
      tell(error.error);
    });
  }
  void onFrame() override {
    std::string state = m_Accounts->GetModuleStateLog();
    // Each search starts from the front again; the loop ends because the replacement contains no
    // tab.
    for (size_t tab = 0; (tab = state.find('\t')) != state.npos;) state.replace(tab, 1, "   ");
    m_State->setText(state);
    m_Again->object().setActive(bool(m_Error));
  }

  Task<> link() {
    if (!platform()) co_return;
    LinkingResult result = co_await m_Accounts->LinkLoginProviderToPrimaryAccountAsync(*platform());
    tell("Linking ended with " + std::to_string(int(result)) + (result == LinkingResult::Succeeded ? ": done" : ""));
  }
  Task<> switchOver() {
    auto others = m_Accounts->otherAccounts();
    // Without another account, && stops before the await and nothing is switched. Otherwise the
    // first one in the list is taken.
    bool isDone = !others.empty() && co_await m_Accounts->SwitchToAccountAsync(others[0]);
    tell(isDone ? "Switched" : "Not switched");
  }
  Task<> unlink() {
    if (!platform()) co_return;
    bool isDone = co_await m_Accounts->UnlinkProviderFromAccountAsync(m_Accounts->primaryAccount(),
                                                                      platform()->providerId(), true);
    tell(isDone ? "Unlinked" : "Not unlinked");
  }
  Task<> signOut() {
    co_await m_Accounts->SignoutOfAllAccountsAsync();
    tell("Signed out");
  }
  void again() {
    // The error is taken out and the text cleared before Retry(), so that a new error reported
    // during the retry is kept and shown, not wiped afterwards.
    Ref<const ServerError> error = std::exchange(m_Error, nullptr);
    tell("");
    if (error) error->Retry();
  }
  FIELDS(m_State, m_Told, m_Again)

 private:
  // Null if there are no login providers; link() and unlink() then end without a message.
  ILoginProvider* platform() const {
    auto all = m_Accounts->loginProviders();
    return all.empty() ? nullptr : all[0];
  }
  void tell(const std::string& text) { m_Told->setText(text); }

  Ref<Authentication> m_Accounts;
  Ref<const ServerError> m_Error;
  Ref<Label> m_State, m_Told;
  Ref<Button> m_Again;
};
COMPONENT(AccountsPage)
OPERATION(AccountsPage, link)
OPERATION(AccountsPage, switchOver)
OPERATION(AccountsPage, unlink)
OPERATION(AccountsPage, signOut)
OPERATION(AccountsPage, again)

}  // namespace QV::Gui
