/*
 * Answers questions about the account from the user whom the AccountManager reports at the moment
 * of the call. Nothing is cached, so a later sign-in or sign-out shows up in the next answer.
 */
#include "framework/accounts/FirebaseAccount.h"

#include "framework/accounts/LoginProvider.h"

namespace Corvane::Core {

std::string FirebaseAccount::firebaseAccountId() const { return user() ? user()->id : ""; }
std::string FirebaseAccount::displayName() const { return user() ? user()->displayName : ""; }

std::vector<IdentityUser::Record> FirebaseAccount::providerData() const {
  return user() ? user()->records : std::vector<IdentityUser::Record>();
}

// With no records at all, all_of is true, so an account where nobody is signed in counts as a
// guest too.
bool FirebaseAccount::isGuestAccount() const {
  auto records = providerData();
  return std::all_of(records.begin(), records.end(), [](auto& record) { return record.providerId == OWN_ID; });
}

bool FirebaseAccount::IsConnectedTo(const ILoginProvider& provider) const {
  auto records = providerData();
  return std::any_of(records.begin(), records.end(), [&](auto& record) { return provider.holds(record); });
}

}  // namespace Corvane::Core
