#pragma once
// Chooses the quality of the graphics, and so how much work a frame is. What the player has set comes first. Otherwise
// the device's memory, clock and graphics card decide before the first battle, and later the frame rates of past
// battles.

#include "framework/modules/FPSModule.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/modules/Scene.h"
#include "framework/tables/TablesModule.h"
#include "game/match/view/PerformanceStats.h"

namespace QV::Game {

// In the same order as Device::QUALITIES. Half and Full are both the best quality: Half on devices with little memory,
// Full on all others.
ENUM(Quality, uint8_t, NoShadowsLowest, NoShadows, LowRes, Half, Full)

class PerformanceManager : public Corvane::Core::GameManager {
 public:
  NEEDS(m_PersistenceModule, m_FpsModule, m_Tables)
  engine::Task<> InitAsync() override;

  // For a page of settings: what there is to choose from, the last one being "automatic", and what is chosen.
  std::vector<std::string> GetAvailableQualities() const;  // ids of texts
  int GetIndexForUI() const;
  void SetFromUI(int index);

  static bool IsLowEndDevice(int memoryMB, int processorMHz, std::string_view graphics);
  Quality quality() const { return m_Quality; }

 private:
  static constexpr int AUTOMATIC = 4;                  // the index of "automatic" in GetAvailableQualities()
  static constexpr size_t MOST_BATTLES = 50;           // that are remembered
  static constexpr int MIN_COUNT_OF_FPS_SAMPLES = 90;  // a shorter battle tells nothing

  static Quality best();    // the best quality that the device's memory allows
  Quality initial() const;  // before anything was measured
  void SetQualityLevel(Quality quality);
  void onBattleEnded();
  void TryQualityChange(int minCount);
  void save() { m_PersistenceModule->Save(m_Stats); }

  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::OptionalRef<Corvane::Core::FPSModule> m_FpsModule;
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  float m_Share = 1;  // the game's resolution, as a part of the window's width and height
  // Device::quality, before this manager changed it: the best that it chooses by itself, with all pixels.
  int m_Given = int(Quality::Full);
  Quality m_Quality = Quality::Full;
  PerformanceStats m_Stats;
  bool m_DefaultQualitySet = false;  // DisableQualityAutoAdjust has already set the quality back to initial()
};

}  // namespace QV::Game
