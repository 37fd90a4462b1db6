#include "game/match/view/PerformanceManager.h"

#include <regex>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/events/EventAggregator.h"
#include "framework/modules/SceneEvents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PerformanceManager)

static void log(const std::string& text) { logInfo("#PERFORMANCE MANAGER# " + text); }

Task<> PerformanceManager::InitAsync() {
  m_Given = Device::get().quality;
  m_Stats = m_PersistenceModule->Load<PerformanceStats>();
  // A better one may have been kept when a graphics card drew the window.
  m_Stats.currentQuality = std::min(m_Stats.currentQuality, m_Given);
  hear<Corvane::Core::SceneDestroyedEvent>([this](auto& event) {
    if (event.sceneName == "GameScene1" && m_Stats.userSettings == 0) onBattleEnded();
  });
  if (m_Stats.userSettings > 0) SetQualityLevel(Quality(m_Stats.userSettings - 1));
  else if (m_Stats.playedFirstGame && m_Stats.currentQuality != PerformanceStats::NONE)
    SetQualityLevel(Quality(m_Stats.currentQuality));
  else Device::get().quality = int(m_Quality = initial());  // unlike SetQualityLevel(), this keeps the resolution
  co_return;
}

// --- What the device can do

Quality PerformanceManager::best() {
  constexpr int LOW_MEMORY_THRESHOLD = 1100;  // MB
  return Device::get().memoryMB > LOW_MEMORY_THRESHOLD ? Quality::Full : Quality::Half;
}

bool PerformanceManager::IsLowEndDevice(int memoryMB, int processorMHz, std::string_view graphics) {
  constexpr int MEMORY = 2000, CLOCK = 1500;  // MB, MHz
  if (memoryMB <= MEMORY || processorMHz <= CLOCK) return true;
  static const std::regex SLOW(R"(adreno.*?(3\d{2}|4\d{2}|5[0-1]\d)|mali-(g31|g51|t720|t830|g52)|)"
                               R"(powervr.*?(ge8\d{3}|ge9\d{3}|gx6\d{3}|g5\d{3}|g6\d{3})|img(8100|8200|8300|8322))",
                               std::regex::icase);
  return std::regex_search(graphics.begin(), graphics.end(), SLOW);
}

Quality PerformanceManager::initial() const {
  const Device& device = Device::get();
  // On a device without a graphics card, Window has set a low quality, which is kept.
  if (m_Given < int(Quality::Half)) return Quality(m_Given);
  const bool isLowEnd = IsLowEndDevice(device.memoryMB, device.processorMHz, device.graphics);
  return isLowEnd ? Quality::NoShadowsLowest : best();
}

void PerformanceManager::SetQualityLevel(Quality quality) {
  log("Setting performance to: " + std::string(nameOf(quality)));
  m_Quality = quality;
  Device::get().quality = int(quality);
  const bool isWhole = quality > Quality::LowRes || int(quality) == m_Given;
  const float share = isWhole ? 1 : 0.7f + 0.1f * float(quality);
  const float change = share / std::exchange(m_Share, share);
  const Screen& screen = Screen::get();  // at its present size: the player may have resized the window
  Device::get().setResolution(int(std::lround(float(screen.width) * change)),
                              int(std::lround(float(screen.height) * change)));
}

// --- The quality follows the frame rate of battles

void PerformanceManager::onBattleEnded() {
  const auto* constant = m_Tables->tables().need<StringConstants>().GetRow("DisableQualityAutoAdjust");
  if (constant && (constant->Value == "True" || constant->Value == "true")) {
    if (std::exchange(m_DefaultQualitySet, true)) return;
    m_Stats.playedFirstGame = false;
    save();
    return SetQualityLevel(initial());
  }
  const auto* counter = m_FpsModule ? m_FpsModule->GetCounter<Corvane::Core::FPSCounter>() : nullptr;
  if (!counter || int(counter->fpsSamples().size()) < MIN_COUNT_OF_FPS_SAMPLES) return;
  auto& battles = m_Stats.fpsFromGame;
  battles.push_back({int(m_Quality), std::clamp(float(counter->averageFPS()), 0.f, 60.f)});
  if (battles.size() > MOST_BATTLES) battles.erase(battles.begin());
  TryQualityChange(m_Stats.playedFirstGame ? 2 : 1);
  m_Stats.playedFirstGame = true;
  m_Stats.currentQuality = int(m_Quality);
  save();
}

void PerformanceManager::TryQualityChange(int minCount) {
  const auto& numbers = m_Tables->tables().need<GeneralNumbers>();
  const auto *low = numbers.GetRow("LowQualityAvgFps"), *high = numbers.GetRow("HighQualityAvgFps");
  float sum = 0;
  int count = 0;
  for (const PerformanceStats::Battle& battle : m_Stats.fpsFromGame)
    if (battle.quality == int(m_Quality)) {
      sum += battle.fps;
      count++;
    }
  if (!low || !high || count < minCount) return;
  const float average = sum / float(count);
  int next = int(m_Quality);
  if (average < float(low->Value) && m_Quality >= Quality::NoShadows) {
    next = m_Quality == Quality::Full ? int(Quality::LowRes) : next - 1;
    // If the first battle ran badly, quality drops by one more step, so that the second one runs well.
    if (!m_Stats.playedFirstGame && m_Quality != Quality::NoShadows) next--;
  } else if (average > float(high->Value) && m_Quality <= Quality::LowRes) {
    next = std::min(m_Quality == Quality::LowRes ? int(best()) : next + 1, m_Given);
  }
  log("Quality " + std::string(nameOf(Quality(next))) + " Avg FPS: " + std::to_string(average) +
      "; records count: " + std::to_string(count));
  if (next == int(m_Quality)) return;
  // The new quality is measured afresh.
  std::erase_if(m_Stats.fpsFromGame, [next](const PerformanceStats::Battle& battle) { return battle.quality == next; });
  SetQualityLevel(Quality(next));
}

// --- What the player wants

std::vector<std::string> PerformanceManager::GetAvailableQualities() const {
  return {"ID_SettingsQualityNoShadowsLowest", "ID_SettingsQualityNoShadows", "ID_SettingsQualityLowRes",
          best() == Quality::Full ? "ID_SettingsQualityFull" : "ID_SettingsQualityHalf", "ID_SettingsQualityAuto"};
}

int PerformanceManager::GetIndexForUI() const {
  return m_Stats.userSettings == 0 ? AUTOMATIC : std::min(int(m_Quality), int(Quality::Half));
}

void PerformanceManager::SetFromUI(int index) {
  log("Setting from UI to " + std::to_string(index));
  if (index == AUTOMATIC) {
    if (m_Stats.userSettings == 0) return;
    m_Stats.userSettings = 0;
    if (m_Stats.playedFirstGame && m_Stats.currentQuality != PerformanceStats::NONE)
      SetQualityLevel(Quality(m_Stats.currentQuality));
    else SetQualityLevel(initial());
  } else {
    const Quality wanted = index == int(Quality::Half) ? best() : Quality(index);
    if (wanted != m_Quality) SetQualityLevel(wanted);
    m_Stats.userSettings = int(wanted) + 1;
  }
  save();
}

}  // namespace QV::Game
