#pragma once
// For tests: a page that is built from a few lines of a template.

#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "framework/basics/TestFolder.h"

struct TestPage {
  TestFolder folder;
  engine::Engine engine;
  engine::ScriptedRun run{engine};
  engine::Object* page = nullptr;

  engine::Object& build(const std::string& tree) {
    engine::Screen::get().resize(1080, 1920);
    const std::string name = "Page" + std::to_string(m_Built++);
    folder.write(name + ".template", tree);
    page = engine::Template::create(name, nullptr);
    run.wait(0.1);
    return *page;
  }

 private:
  int m_Built = 0;
};
