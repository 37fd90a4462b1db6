/*
 * Loads the game's own colours, expects a log without mistakes, and then tries the lookups at and
 * beyond the ends of their lists.
 */
#include "framework/presets/ColorPreset.h"

#include <doctest/doctest.h>

#include "engine/core/Log.h"

using QV::Graphic::ColorPreset;

TEST_CASE("every colour of the game has its line") {
  std::string errors;
  // Listens before get() is called, since the file is read, and its mistakes logged, only at the
  // first call.
  int listener =
      engine::addLogListener([&](std::string_view text, std::string_view, engine::LogLevel) { errors += text; });
  const ColorPreset& colors = ColorPreset::get();
  engine::removeLogListener(listener);
  CHECK(errors == "");

  CHECK(colors.GetInPartyColor(-3) == colors.playerInTeamColors[0]);
  CHECK(colors.GetInPartyColor(int(colors.playerInTeamColors.size())) == colors.playerFriendly);
  // Otherwise nobody could tell a party member's colour from the one for places past the list.
  for (const engine::Color& friendly : colors.playerInTeamColors) CHECK(friendly != colors.playerFriendly);
  CHECK(colors.GetClanRankColor(-1) == colors.clanRankColors.front());
  CHECK(colors.GetClanRankColor(99) == colors.clanRankColors.back());
  CHECK(colors.taskGolden() == colors.taskGroupColors[2]);
  CHECK(colors.GetTaskColor("m") == colors.taskGroupColors[0]);
  CHECK(ColorPreset::ColorText("abc", {1, 0, 0, 0.5f}) == "<color=#FF0000>abc</color>");
}
