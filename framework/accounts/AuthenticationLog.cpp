// Writes the state of all accounts and providers as a text, to help find out why a player can't sign in.
#include "framework/accounts/Authentication.h"

namespace Corvane::Core {
namespace {
class Report {
 public:
  void line(int indent, const std::string& text) { m_Text += std::string(size_t(indent), '\t') + text + "\n"; }
  void line(int indent, const std::string& name, bool value) { line(indent, name + (value ? "True" : "False")); }
  std::string text() { return std::move(m_Text); }

  void user(int indent, const IdentityUser* user) {
    if (!user) return line(indent, "Logged in: no");
    line(indent, "Logged in: yes");
    line(indent, "Account Id: " + user->id);
    line(indent, "Login Method: " + user->providerId);
    line(indent, "Display name: " + user->displayName);
    line(indent, "All logins (" + std::to_string(user->records.size()) + "):");
    for (const IdentityUser::Record& record : user->records) {
      line(indent + 1, "Provider: " + record.providerId);
      line(indent + 2, "User Id: " + record.userId);
      line(indent + 2, "Display Name: " + record.displayName);
    }
  }
  void manager(int indent, const AccountManager& manager) {
    line(indent, "Instance Name: " + (manager.instanceName.empty() ? "<default>" : manager.instanceName));
    line(indent + 1, "Is Busy: ", manager.isBusy());
    user(indent + 1, manager.firebaseUser());
  }
  void provider(int indent, const ILoginProvider& provider) {
    line(indent, provider.providerId());
    line(indent + 1, "Logged In: ", provider.isLogged());
    line(indent + 1, "Authenticated: ", provider.isAuthenticated());
    line(indent + 1, "User Id: " + provider.userId());
  }

 private:
  std::string m_Text;
};
}  // namespace

std::string Authentication::GetModuleStateLog() const {
  if (!m_IsModuleReady) return "#AuthModule# is not ready yet.";
  Report report;
  report.line(0, "#AuthModule# is ready.");
  report.line(0, std::string("Is busy: ") + (isBusy() ? "yes" : "no"));
  report.line(0, "Primary Account:");
  report.manager(1, *m_PrimaryAccount);
  report.line(0, "Other accounts: " + (m_OtherAccounts.empty() ? "<none>" : std::to_string(m_OtherAccounts.size())));
  for (const Manager& manager : m_OtherAccounts) report.manager(1, *manager);
  report.line(0, "Login Providers (" + std::to_string(m_LoginProviders.size()) + "):");
  for (ILoginProvider* provider : loginProviders()) report.provider(1, *provider);
  return report.text();
}

}  // namespace Corvane::Core
