#include "engine/core/Ref.h"

#include <cxxabi.h>

#include <stdexcept>

#include "engine/core/ClassName.h"
#include "engine/core/Living.h"

namespace engine {
namespace {
struct Places {
  std::vector<uint32_t> generations{0};  // place 0 is never given to a target
  std::vector<uint32_t> free;
};
Places& places() {
  static Places* all = new Places;  // outlives the last object of the program
  return *all;
}
}  // namespace

uint32_t* Handle::generations = places().generations.data();

Referable::Referable() {
  Places& all = places();
  if (all.free.empty()) {
    all.free.push_back(uint32_t(all.generations.size()));
    all.generations.push_back(1);
    Handle::generations = all.generations.data();
  }
  m_Place = all.free.back();
  m_Generation = all.generations[m_Place];
  all.free.pop_back();
}

void Referable::forget() {
  Places& all = places();
  if (all.generations[m_Place] == m_Generation) all.generations[m_Place]++;
}

Referable::~Referable() {
  forget();
  places().free.push_back(m_Place);
}

size_t livingReferables() { return places().generations.size() - 1 - places().free.size(); }

void throwNone(const std::type_info& type) { throw std::logic_error("a reference to " + className(type) + " is none"); }

std::string className(const std::type_info& type) {
  char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  std::string name = readable ? readable : type.name();
  std::free(readable);
  return name;
}

std::string shortName(std::string_view name) {
  size_t colon = name.find('<') == name.npos ? name.rfind(':') : name.npos;
  return std::string(colon == name.npos ? name : name.substr(colon + 1));
}

}  // namespace engine
