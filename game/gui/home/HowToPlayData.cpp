#include "game/gui/home/HowToPlayData.h"

#include "framework/basics/ColorJson.h"
#include "framework/content/config/ContentLog.h"
#include "framework/content/config/JsonRecord.h"

JSON_RECORD(QV::Gui::HowToPlayData)

namespace QV::Gui {

HowToPlayData HowToPlayData::of(const GameModeSetting& mode) {
  HowToPlayData data;
  const std::string& text = mode.config.HowToPlayData.text;
  if (!text.empty()) try {
      readJsonText(text, data);
    } catch (const std::exception&) {
      contentlog::error("#GameModeSettings# HowToPlay data couldn't be deserialized");
      data = {};
    }
  return data;
}

}  // namespace QV::Gui
