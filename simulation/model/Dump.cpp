#include "simulation/model/Dump.h"

void Dump::addLeaf(const std::string& path, Fixed value) { set(path, m_Raw ? textOf(value.raw) : textOf(value)); }

void Dump::addLeaf(const std::string& path, Vec2 value) {
  set(path, m_Raw ? textOf(value.x.raw) + ", " + textOf(value.y.raw) : textOf(value));
}

void Dump::addLeaf(const std::string& path, const std::vector<uint8_t>& bytes) {
  std::string text;
  for (uint8_t byte : bytes) text += std::to_string(byte) + " ";
  set(path, std::move(text));
}

void Dump::set(const std::string& path, std::string value) { lines[path] = std::move(value); }

std::string Dump::fieldOf(const std::string& path, std::string_view name) { return path + "." + std::string(name); }

std::string Dump::elementOf(const std::string& path, int number) { return path + "[" + std::to_string(number) + "]"; }
