#include "playtests/windows/check/WindowCheck.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "playtests/windows/check/Before.h"
#include "playtests/windows/check/Openings.h"
#include "playtests/windows/check/RunningGame.h"
#include "servers/gameserver/GameServer.h"

using namespace Corvane::Core;

WindowCheck::WindowCheck(const engine::ProgramOptions& options, double daysAhead, bool isSeen) {
  engine::Device::get().dataFolder = std::filesystem::temp_directory_path() / ("windows" + std::to_string(getpid()));
  std::filesystem::create_directories(engine::Device::get().dataFolder);
  engine::printLog(false);
  m_Engine.drawEach = 0;
  const engine::Vector2 size = options.size.x > 0 ? options.size : engine::Vector2{540, 960};
  if (isSeen) m_Window.emplace(m_Engine, engine::Window::Options{"", int(size.x), int(size.y), true});
  else engine::Screen::get().resize(int(size.x), int(size.y));
  engine::Screen::get().unsafe = {.bottom = options.notch / 2, .top = options.notch};
  m_Listener = engine::addLogListener([this](std::string_view text, std::string_view, engine::LogLevel level) {
    if (level != engine::LogLevel::Log && !m_IsFailing) complain(std::string(text));
  });
  m_Server =
      GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), {.neighbours = true, .seed = 1});
  holdScripts(m_Engine);
  constexpr int64_t DAY = 86400, NOON = DAY / 2;
  // The check begins at noon by the server's clock, as midnight would take away the rewards that the player can claim.
  const int64_t untilNoon = (DAY + NOON - std::time(nullptr) % DAY) % DAY;
  m_Server->skipTime(untilNoon + int64_t(daysAhead * DAY));
  enter();
}

WindowCheck::~WindowCheck() = default;

// Enters the menu as a player who has something of everything.
void WindowCheck::enter() {
  Before before{{"CrateToken,30", "ClanFeature,1", "Currency,90000,Bucks", "Currency,90000,Gold",
                 "Currency,90000,Shards", "HeroCard,300,Sarah", "HeroCard,300,Zoe",
                 R"(WeaponAttachment,1,{"id": "Crown", "quality": 3})", "PlayerIco,12"}};
  const auto entering = enterMenu(std::move(before), m_Server.get());
  while (!entering.isDone()) wait(0.1);
  openWindow("MainScreen");
  const auto earning = earnRewards();
  while (!earning.isDone()) wait(0.1);
  wait(0.5);
}

int WindowCheck::end() {
  engine::removeLogListener(m_Listener);
  std::filesystem::remove_all(engine::Device::get().dataFolder);
  std::sort(m_Openings.begin(), m_Openings.end());
  const auto& [longest, slowest] = m_Openings.back();
  std::printf("opening one takes %.1f ms, %s %.1f ms\n", m_Openings[m_Openings.size() / 2].first * 1000,
              slowest.c_str(), longest * 1000);
  std::printf("%d windows, %d mistakes\n", int(m_Seen.size()), m_Mistakes);
  return m_Mistakes > 0;
}

void WindowCheck::wait(double seconds) { engine::ScriptedRun(m_Engine).wait(seconds); }
void WindowCheck::waitForServer() {
  while (project().get<ServerModule>().isProcessing()) wait(0.02);
}
void WindowCheck::complain(const std::string& what) {
  m_Mistakes++;
  std::printf("%s: %s\n", m_Name.c_str(), what.c_str());
}

GUIWindow* WindowCheck::openAlone(const std::string& name) {
  using Clock = std::chrono::steady_clock;
  m_Name = name;
  m_Seen.insert(name);
  gui().HideAllDialogs();
  gui().HideAllOverlays();
  gui().ShowScreen(nullptr);
  wait(0.4);
  const auto start = Clock::now();
  openWindow(name);
  m_Openings.emplace_back(std::chrono::duration<double>(Clock::now() - start).count(), name);
  wait(0.1);
  waitForServer();
  wait(1);
  GUIWindow* opened = activeWindow(name);
  if (!opened) complain("doesn't open");
  return opened;
}
