#pragma once
// Measures how the game runs: frames per second, memory and the device's data. Each counter is an object below `Data`
// in the project's template, and getUpdatedText() returns its values as text with colour tags.

#include "engine/core/Task.h"
#include "framework/modules/BaseModule.h"
#include "tools/names/Enum.h"

namespace Corvane::Core {

ENUM(FPSAnchor, uint8_t, TopLeft, TopRight, BottomLeft, BottomRight)  // a corner of the screen

class BaseCounter : public engine::Component {
 public:
  void SetActive(bool active);  // also starts measuring anew
  bool isOn() const { return m_CounterEnabled; }
  bool shouldUpdate() const { return m_ShouldUpdate; }  // the text has changed since getUpdatedText was called
  const std::string& getUpdatedText();
  virtual engine::Routine UpdateCounterAsync() { co_return; }
  virtual void ResetValues() {}
  FIELDS(counterEnabled, alignment)
  bool counterEnabled = true;  // whether it is on from the start
  FPSAnchor alignment = FPSAnchor::TopLeft;

 protected:
  virtual void InitialText() { UpdateValue(true); }
  virtual void UpdateValue(bool) {}
  void setText(std::string text);
  static std::string colored(engine::Color color, const std::string& text);
  bool m_CounterEnabled = false;

 private:
  std::string m_Text;
  bool m_ShouldUpdate = false;
};

class FPSCounter : public BaseCounter {
 public:
  int averageFPS() const { return m_LastAverageFpsValue; }
  int minimumFPS() const { return quantile(0.1f); }  // a tenth of the time it was slower; -1: nothing measured yet
  int maximumFPS() const { return quantile(0.9f); }
  const std::vector<int>& fpsSamples() const { return m_AverageSamples; }
  void ForceUpdate() { UpdateValue(true); }

  engine::Routine UpdateCounterAsync() override;
  void ResetValues() override;
  FIELDS(m_UpdateInterval, m_AverageFromSamples, m_WarningLevelValue, m_CriticalLevelValue, m_Color, m_ColorWarning,
         m_ColorCritical)

 protected:
  void InitialText() override;
  void UpdateValue(bool force) override;

 private:
  int quantile(float fraction) const;
  std::string part(const std::string& name, int value) const;

  float m_UpdateInterval = 0.5f;   // seconds
  int m_AverageFromSamples = 200;  // the number of latest measurements that count; 0: all
  int m_WarningLevelValue = 30, m_CriticalLevelValue = 10;
  engine::Color m_Color{0.333f, 0.855f, 0.4f}, m_ColorWarning{0.925f, 0.878f, 0.345f},
      m_ColorCritical{0.976f, 0.357f, 0.357f};

  int m_NewFpsValue = 0, m_LastFpsValue = 0, m_LastAverageFpsValue = 0, m_LastMinimumFpsValue = -1,
      m_LastMaximumFpsValue = -1;
  float m_CurrentAverageRaw = 0;
  int m_CurrentAverageSamples = 0;
  std::vector<int> m_AverageSamples;
};

class MemoryCounter : public BaseCounter {
 public:
  engine::Routine UpdateCounterAsync() override;
  void ResetValues() override { m_LastTotalValue = m_LastAllocatedValue = 0; }
  FIELDS(m_UpdateInterval, m_Color)

 protected:
  void UpdateValue(bool force) override;

 private:
  float m_UpdateInterval = 1;
  engine::Color m_Color{0.918f, 0.933f, 0.396f};
  int64_t m_LastTotalValue = 0, m_LastAllocatedValue = 0;  // megabytes
};

class DeviceCounter : public BaseCounter {
 public:
  FIELDS(m_Color)

 protected:
  void UpdateValue(bool force) override;

 private:
  engine::Color m_Color{0.675f, 0.675f, 0.675f};
};

class FPSModule : public BaseModule {
 public:
  void Init(ModuleManager& moduleManager) override;
  template <class T> T* GetCounter() const {  // none, if it is switched off
    for (BaseCounter* counter : activeCounters())
      if (T* found = dynamic_cast<T*>(counter)) return found;
    return nullptr;
  }
  std::vector<BaseCounter*> activeCounters() const;
  std::vector<engine::Ref<BaseCounter>> data;
  FIELDS(data)
};

}  // namespace Corvane::Core
