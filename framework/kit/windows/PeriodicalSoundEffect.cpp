#include "engine/core/ComponentClass.h"
#include "engine/core/Task.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/GUIModule.h"

namespace QV::Gui {
using namespace engine;

// Plays a sound every few seconds while its object is shown, to call for attention.
class PeriodicalSoundEffect : public Component {
 public:
  NEEDS(m_SoundsManager, m_GuiModule)
  void onEnabled() override {
    m_SoundLayer = m_UseUniqueSoundLayer ? SoundLayers::GetUniqueLayer() : SoundLayers::GUI_DIALOG_LAYER;
    start(repeat());
  }
  void onDisabled() override {
    if (m_SoundsManager) m_SoundsManager->StopMenuSound(m_Sound, m_SoundLayer);
    if (m_UseUniqueSoundLayer) SoundLayers::ReturnUniqueLayer(m_SoundLayer);
  }
  FIELDS(m_Sound, m_PeriodTime, m_StartDelay, m_UseUniqueSoundLayer, m_MuteIfAnyDialogShown)

 private:
  Routine repeat() {
    for (co_await unscaledSeconds(m_StartDelay);; co_await unscaledSeconds(m_PeriodTime)) {
      const bool isQuiet = m_MuteIfAnyDialogShown && !m_GuiModule->visibleDialogs.empty();
      if (m_SoundsManager && !isQuiet) m_SoundsManager->PlayMenuSound(m_Sound, false, m_SoundLayer);
    }
  }
  Ref<Corvane::Core::SoundEntryBase> m_Sound;
  float m_PeriodTime = 1, m_StartDelay = 0;
  bool m_UseUniqueSoundLayer = false;  // a layer of its own, so that no other sound cuts this one off
  bool m_MuteIfAnyDialogShown = true;
  int m_SoundLayer = SoundLayers::GUI_DIALOG_LAYER;
  OptionalRef<Corvane::Core::SoundsManager> m_SoundsManager;
  Ref<Corvane::Core::GUIModule> m_GuiModule;
};
COMPONENT(PeriodicalSoundEffect)

}  // namespace QV::Gui
