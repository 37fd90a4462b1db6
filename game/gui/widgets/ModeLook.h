#pragma once
#include "engine/core/Value.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Gui {

// White, if the table has none that can be read.
inline engine::Color colorOf(const GameModeSetting& mode) {
  engine::Color color;
  try {
    read(engine::Value{engine::Value::Kind::Word, "#" + mode.config.GuiColor, {}, {}}, color);
  } catch (const std::runtime_error&) {
  }
  return color;
}

}  // namespace QV::Gui
