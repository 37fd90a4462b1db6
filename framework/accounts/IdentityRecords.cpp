/*
 * Gives the identity records their JSON form. SignedInUser is stored on the device, so a renamed
 * key would no longer match what is stored there.
 */
#include "framework/accounts/IdentityRecords.h"

#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

template <class Each> void fields(IdentityUser::Record& r, Each each) {
  each("providerId", r.providerId);
  each("userId", r.userId);
  each("displayName", r.displayName);
}
template <class Each> void fields(IdentityUser& r, Each each) {
  each("id", r.id);
  each("providerId", r.providerId);
  each("displayName", r.displayName);
  // The list's elements use the overload above.
  each("records", r.records);
}

JSON_RECORD(IdentityQuestion)
JSON_RECORD(IdentityReply)
JSON_RECORD(SignedInUser)

}  // namespace Corvane::Core
