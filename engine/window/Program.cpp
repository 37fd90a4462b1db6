#include "engine/window/Program.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Speaker.h"

namespace engine {

ProgramOptions::ProgramOptions(int argc, char** argv, std::vector<Option> own) {
  own.insert(own.end(),
             {{"--size WxH", sizeInto(size), "another window, such as 1170x540"},
              {"--notch N", notch, 0, 500,
               "as if a camera covered so many pixels at the upper edge, and a bar half as many at the lower"},
              {"--record FILE", record, Path::New, "writes down touches, keys and time"},
              {"--script FILE", script, Path::Old,
               "plays such a recording, or what somebody wrote (ScriptedRun.h), without a visible window"},
              {"--watch FILE", watched, Path::Old, "the same, to be seen"},
              {"--draw N", drawEach, 1, 1000, "draws each N-th frame; without a visible window, only pictures are"},
              {"--data FOLDER", data, Path::OwnFolder, "where the program keeps its files"}});
  readOptions(argc, argv, own);
}

std::function<void(const std::string&)> sizeInto(Vector2& size) {
  return [&size](const std::string& text) {
    constexpr int LEAST = 100, MOST = 8000;  // pixels
    int width = 0, height = 0;
    char rest = 0;
    const bool isSize = std::sscanf(text.c_str(), "%dx%d%c", &width, &height, &rest) == 2;
    if (!isSize || std::min(width, height) < LEAST || std::max(width, height) > MOST)
      throw std::runtime_error("'" + text + "' is no size such as 540x960, from 100 to 8000 pixels each way");
    size = {float(width), float(height)};
  };
}

int runProgram(const ProgramOptions& asked, Window::Options options, const std::function<void(Engine&)>& start) try {
  if (asked.size.x > 0) {
    options.width = int(asked.size.x);
    options.height = int(asked.size.y);
  }
  if (asked.notch > 0) Screen::get().unsafe = {.bottom = asked.notch / 2, .top = asked.notch};
  if (!asked.data.empty()) {
    Device::get().dataFolder = asked.data;
    options.title += " - " + std::filesystem::path(asked.data).filename().string();  // tells two players' windows apart
  }
  if (!asked.script.empty()) options.isHidden = true;
  if (!asked.watched.empty()) options.isHidden = false;
  const std::string& script = asked.script.empty() ? asked.watched : asked.script;
  options.isSizeFixed = asked.size.x > 0 || !script.empty();  // a script may name points of the usual window

  Engine engine;
  Window window(engine, options);
  std::optional<Speaker> speaker;
  if (!options.isHidden) speaker.emplace(engine);
  std::ofstream recording;
  if (!asked.record.empty()) {
    recording.open(asked.record);
    if (!recording) throw std::runtime_error("can't write " + asked.record);
    recording << std::unitbuf;  // written at once: a crash must not lose the lines that led to it
    Input::record([&](const std::string& line) { recording << line << "\n"; });
  }
  engine.drawEach = asked.drawEach > 0 ? asked.drawEach : options.isHidden ? 0 : 1;
  start(engine);
  if (script.empty()) {
    window.run();
    return 0;
  }
  auto text = Content::read(script);
  if (!text) throw std::runtime_error("there is no script " + script);
  return ScriptedRun(engine).run(*text, script);
} catch (const std::exception& e) {
  logError(e.what());
  return 1;
}

}  // namespace engine
