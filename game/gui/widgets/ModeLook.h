#pragma once
#include "engine/core/Value.h"
#include "engine/interface/Image.h"
#include "framework/gui/Tiles.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Gui {

// The mode's colour in menus; white, if the table has none that can be read.
inline engine::Color colorOf(const GameModeSetting& mode) {
  engine::Color color;
  try {
    read(engine::Value{engine::Value::Kind::Word, "#" + mode.config.GuiColor, {}, {}}, color);
  } catch (const std::runtime_error&) {
  }
  return color;
}

// Shows a head for each player of a team, or a single head if friends can't play the mode together.
inline void showHeads(const GameModeSetting& mode, Corvane::Core::Tiles& heads) {
  heads.show(mode.isForFriends() ? mode.config.TeamSize : 1, [&mode](int i, engine::Object& head) {
    const auto& colors = Graphic::ColorPreset::get();
    head.get<engine::Image>()->setColor(mode.isForFriends() ? colors.GetInPartyColor(i) : colors.playerFriendly);
  });
}

}  // namespace QV::Gui
