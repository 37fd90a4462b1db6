/*
 * Turns type information into readable class names, with or without the namespaces.
 */
#pragma once
#include <string>
#include <string_view>
#include <typeinfo>

namespace engine {

std::string className(const std::type_info& type);  // "QV::Gui::HeroCard"
std::string shortName(std::string_view name);       // "HeroCard"

}  // namespace engine
