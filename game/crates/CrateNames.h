#pragma once
#include <string>

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Meta {

// "Golden crate"; of one that nobody named, "Crate".
std::string crateName(const std::string& crateId, const Corvane::Core::LocalizationModule& texts);

}  // namespace QV::Meta
