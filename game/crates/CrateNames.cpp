/*
 * Looks up a crate's or capsule's own name and puts it into a general phrase.
 */
#include "game/crates/CrateNames.h"

#include "framework/core/LocalizationModule.h"

namespace QV::Meta {

std::string crateName(const std::string& crateId, const Corvane::Core::LocalizationModule& texts) {
  bool isCapsule = crateId.find("capsule") != crateId.npos;
  const std::string id = "ID_Name_" + crateId, name = texts.Localize(id);
  // Localize hands back the id itself when it has no text.
  if (name == id) return texts.Localize(isCapsule ? "ID_Capsule" : "ID_Crate");
  return texts.LocalizeFormat(isCapsule ? "ID_CapsuleX" : "ID_CrateX", name);
}

}  // namespace QV::Meta
