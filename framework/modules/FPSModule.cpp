/*
 * Measures the frame rate and the memory in use, describes the device, and keeps each result as a
 * coloured text. Init sets each counter's state and starts the routines of the enabled ones. The
 * frame and memory routines call UpdateValue at intervals, which writes a new text only if a shown
 * number has changed or the caller forces it. setText raises m_ShouldUpdate and getUpdatedText
 * lowers it, so a second reader would miss the change.
 */
#include "framework/modules/FPSModule.h"

#include <malloc.h>

#include <cmath>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/core/Usage.h"
#include "framework/basics/LogBuilder.h"

namespace Corvane::Core {

COMPONENT(BaseCounter)
COMPONENT(FPSCounter)
COMPONENT(MemoryCounter)
COMPONENT(DeviceCounter)
COMPONENT(FPSModule)

std::vector<BaseCounter*> FPSModule::activeCounters() const {
  std::vector<BaseCounter*> active;
  for (auto& counter : data)
    if (counter && counter->counterEnabled) active.push_back(counter);
  return active;
}

void FPSModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  for (auto& counter : data) {
    // Must come before the routine starts: the loop of FPSCounter ends at once unless
    // m_CounterEnabled is set.
    counter->SetActive(counter->counterEnabled);
    if (counter->counterEnabled) counter->start(counter->UpdateCounterAsync());
  }
}

// ---- Any counter

void BaseCounter::SetActive(bool active) {
  m_CounterEnabled = active;
  ResetValues();
  setText("");
  if (active) InitialText();
}

const std::string& BaseCounter::getUpdatedText() {
  m_ShouldUpdate = false;
  return m_Text;
}

void BaseCounter::setText(std::string text) {
  m_Text = std::move(text);
  m_ShouldUpdate = true;
}

std::string BaseCounter::colored(engine::Color color, const std::string& text) {
  return "<color=#" + hexDigits(color, false) + "><b>" + text + "</b></color>";
}

// ---- Frames

engine::Routine FPSCounter::UpdateCounterAsync() {
  while (m_CounterEnabled) {
    double time = engine::Time::unscaledNow();
    int64_t frame = engine::Time::frame();
    co_await engine::unscaledSeconds(m_UpdateInterval);
    // Divides by the time that really passed, as a wait ends only with a frame and so lasts a
    // little longer than the interval. 30 frames in 0.5 seconds give 60; a fraction is cut off.
    m_NewFpsValue = int(double(engine::Time::frame() - frame) / (engine::Time::unscaledNow() - time));
    UpdateValue(false);
  }
}

void FPSCounter::ResetValues() {
  m_NewFpsValue = m_LastFpsValue = m_LastAverageFpsValue = m_CurrentAverageSamples = 0;
  // -1 stands for no value yet. With 0 here, no later value could be a new minimum.
  m_LastMinimumFpsValue = m_LastMaximumFpsValue = -1;
  m_CurrentAverageRaw = 0;
  m_AverageSamples.clear();
}

void FPSCounter::InitialText() { setText(colored(m_ColorCritical, "FPS: 0")); }

void FPSCounter::UpdateValue(bool force) {
  if (!m_CounterEnabled) return;
  int value = m_NewFpsValue, formerAverage = m_LastAverageFpsValue, formerMinimum = m_LastMinimumFpsValue,
      formerMaximum = m_LastMaximumFpsValue;
  bool isOther = std::exchange(m_LastFpsValue, value) != value;
  if (m_AverageFromSamples > 0) {
    // The samples form a ring. With m_AverageFromSamples at 3, they go to places 0, 1, 2 and then
    // 0 again, where the oldest is overwritten. Until the ring is full, the average is taken over
    // those there are.
    size_t place = size_t(m_CurrentAverageSamples++ % m_AverageFromSamples);
    if (place < m_AverageSamples.size()) m_AverageSamples[place] = value;
    else m_AverageSamples.push_back(value);
    float sum = 0;
    for (int sample : m_AverageSamples) sum += float(sample);
    m_CurrentAverageRaw = sum / float(m_AverageSamples.size());
  } else {
    // A mean over the whole run that needs no stored samples: after 60, a value of 30 gives 60 +
    // (30 - 60) / 2 = 45.
    m_CurrentAverageRaw += (float(value) - m_CurrentAverageRaw) / float(++m_CurrentAverageSamples);
  }
  m_LastAverageFpsValue = int(std::nearbyint(m_CurrentAverageRaw));
  m_LastMinimumFpsValue = formerMinimum < 0 ? value : std::min(formerMinimum, value);
  m_LastMaximumFpsValue = std::max(formerMaximum, value);
  isOther |= formerAverage != m_LastAverageFpsValue || formerMinimum != m_LastMinimumFpsValue ||
             formerMaximum != m_LastMaximumFpsValue;
  if (isOther || force)
    setText(part("FPS: ", value) + " " + part("AVG: ", m_LastAverageFpsValue) + "\n" +
            part("MIN: ", m_LastMinimumFpsValue) + " " + part("MAX: ", m_LastMaximumFpsValue));
}

std::string FPSCounter::part(const std::string& name, int value) const {
  // A value equal to the warning level still has the normal colour, but one equal to the critical
  // level is critical. With levels of 50 and 30, 50 is normal, 31 a warning and 30 critical.
  return colored(value >= m_WarningLevelValue   ? m_Color
                 : value > m_CriticalLevelValue ? m_ColorWarning
                                                : m_ColorCritical,
                 name + std::to_string(value));
}

// Gives the sample below which about this fraction of the kept ones lie, for fractions from 0 to
// below 1: of 10 samples, 0.5 picks the sixth smallest. The answer is -1 while none are kept,
// which is also so when the average covers the whole run.
int FPSCounter::quantile(float fraction) const {
  if (m_AverageSamples.empty()) return -1;
  std::vector<int> sorted = m_AverageSamples;
  std::sort(sorted.begin(), sorted.end());
  return sorted[size_t(fraction * float(sorted.size()))];
}

// ---- Memory and device

engine::Routine MemoryCounter::UpdateCounterAsync() {
  // Updates once before the first wait, so the text is there at once. The loop has no end of its
  // own; while the counter is off, UpdateValue returns early.
  for (;; co_await engine::unscaledSeconds(m_UpdateInterval)) UpdateValue(false);
}

void MemoryCounter::UpdateValue(bool force) {
  if (!m_CounterEnabled) return;
  constexpr int64_t MEMORY_DIVIDER = 1 << 20;
  // mallinfo2 counts the bytes handed out by malloc. Both numbers are whole megabytes, so smaller
  // changes don't cause a new text.
  const auto total = int64_t(engine::memoryMB()), allocated = int64_t(mallinfo2().uordblks) / MEMORY_DIVIDER;
  bool isOther = std::exchange(m_LastTotalValue, total) != total;
  // Unlike ||, this operator evaluates its right side in any case, so the new value is stored even
  // if the total has changed as well.
  isOther |= std::exchange(m_LastAllocatedValue, allocated) != allocated;
  if (isOther || force)
    setText(colored(
        m_Color, "MEM (total): " + std::to_string(total) + " MB\nMEM (alloc): " + std::to_string(allocated) + " MB\n"));
}

// Keeps no former values, so each call writes the text anew, forced or not. The DPI are left out
// if the screen doesn't give a positive number.
void DeviceCounter::UpdateValue(bool) {
  const engine::Device& device = engine::Device::get();
  const engine::Screen& screen = engine::Screen::get();
  std::string size = std::to_string(screen.width) + "x" + std::to_string(screen.height);
  setText(colored(m_Color, "CPU: " + device.processor + " (" + std::to_string(device.processorCount) +
                               " threads)\nGPU: " + device.graphics +
                               " (VRAM: " + std::to_string(device.graphicsMemoryMB) +
                               " MB)\nRAM: " + std::to_string(device.memoryMB) + " MB\nScreen: " + size + "@" +
                               std::to_string(int(screen.refreshRate)) + "Hz(window size: " + size +
                               (screen.dpi > 0 ? ", DPI: " + std::to_string(int(screen.dpi)) : "") + ")"));
}

}  // namespace Corvane::Core
