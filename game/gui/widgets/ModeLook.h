#pragma once
#include "engine/core/Value.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Gui {

inline engine::Color colorOf(const GameModeSetting& mode) {
  engine::Color color;
  read(engine::Value{engine::Value::Kind::Word, "#" + mode.config.GuiColor, {}, {}}, color);
  return color;
}

}  // namespace QV::Gui
