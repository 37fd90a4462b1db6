#include "engine/window/Program.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Value.h"
#include "engine/window/Speaker.h"

namespace engine {

int runProgram(int argc, char** argv, Window::Options options, const std::function<void(Engine&)>& start) try {
  std::string script, record;
  std::optional<int> drawEach;
  for (int i = 1; i < argc; i += 2) {
    std::string_view option = argv[i];
    std::string value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--size") {
      Vector2 size;
      read(Value{Value::Kind::Word, value, {}, {}}, size);
      options.width = int(size.x);
      options.height = int(size.y);
    } else if (option == "--notch") {
      const float notch = std::stof(value);
      Screen::get().unsafe = {.bottom = notch / 2, .top = notch};
    } else if (option == "--record") {
      record = value;
    } else if (option == "--script" || option == "--watch") {
      script = value;
      options.isHidden = option == "--script";
    } else if (option == "--draw") {
      drawEach = std::stoi(value);
    } else if (option == "--data") {
      std::filesystem::create_directories(value);
      Device::get().dataFolder = value;
      options.title += " - " + std::filesystem::path(value).filename().string();  // two games look alike
    } else {
      throw std::runtime_error("there is no option " + std::string(option) + "; ./run " +
                               std::filesystem::path(argv[0]).filename().string() + " --help tells which there are");
    }
    if (value.empty()) throw std::runtime_error(std::string(option) + " needs a value");
  }

  Engine engine;
  Window window(engine, options);
  std::optional<Speaker> speaker;
  if (!options.isHidden) speaker.emplace(engine);
  std::ofstream recording;
  if (!record.empty()) {
    recording.open(record);
    if (!recording) throw std::runtime_error("can't write " + record);
    recording << std::unitbuf;  // a crash must not take the lines that led to it
    Input::record([&](const std::string& line) { recording << line << "\n"; });
  }
  engine.drawEach = drawEach.value_or(options.isHidden ? 0 : 1);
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
