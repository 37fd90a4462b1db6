#pragma once
// Covers the screen while scenes change, and says what the player waits for.

#include "framework/gui/GUIWindow.h"

namespace engine {
class Image;
class Label;
class WorldImage;
}  // namespace engine
namespace QV::Meta {
class SeasonManager;
}

namespace QV::Gui {

class LoadingOverlay : public Corvane::Core::GUIOverlay {
 public:
  NEEDS(m_SeasonManager)
  static constexpr const char *CONNECTING_LOC = "ID_Connecting", *WAITING_LOC = "ID_WaitingForOthers";
  void Show(const std::string& localizationId, bool instant = false);
  void showBehindDialogs();                       // without a text
  void showWaitingFor(const std::string& names);  // empty: names nobody
  void HideIfShowedFor(const std::string& localizationId);
  void Leave();
  void Initialize() override;
  void ConnectEvents() override;
  // Without a text, the cover lies behind all dialogs, and the back key is theirs.
  bool isIncludedInBackButtonSystem() const override { return !m_LocalizationId.empty(); }
  FIELDS(m_Heroes, m_Game, m_Title, m_Progress, m_Turning, m_Circle, m_Percent)

 private:
  using GUIOverlay::Show;
  std::string title() const;
  void UpdateProgress(float progress, bool forceInfinite);

  std::string m_LocalizationId = "ID_Loading", m_Awaited;
  engine::OptionalRef<Meta::SeasonManager> m_SeasonManager;
  engine::Ref<engine::WorldImage> m_Heroes;
  engine::Ref<engine::Label> m_Game, m_Title, m_Percent;
  engine::Ref<engine::Object> m_Progress;  // shown if it is known how far loading is
  engine::Ref<engine::Object> m_Turning;   // shown if that isn't known
  engine::Ref<engine::Image> m_Circle;
};

}  // namespace QV::Gui
