/*
 * Runs the loading cover: its text, its background stage and its sign of progress. The id in
 * m_LocalizationId steers much of this: the text, whether progress is endless, and which
 * HideIfShowedFor() call may take the cover away. Show() stores the id first, because Initialize()
 * reads it. After that, two events feed UpdateProgress().
 */
#include "game/gui/system/LoadingOverlay.h"

#include "engine/core/Content.h"
#include "engine/interface/Image.h"
#include "engine/world/WorldImage.h"
#include "framework/basics/GameName.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/SceneEvents.h"
#include "game/flow/events/FlowEvents.h"
#include "game/progression/SeasonManager.h"

namespace QV::Gui {

COMPONENT(LoadingOverlay)

void LoadingOverlay::Show(const std::string& localizationId, bool instant) {
  // An empty earlier id means that the cover may still lie behind the dialogs, where
  // showBehindDialogs() puts it, so it is brought back to its proper place.
  if (std::exchange(m_LocalizationId, localizationId).empty()) SetAsCorrectSibling();
  if (isOverlayShown() && object().isActive()) return Initialize();
  if (instant || object().isActive()) m_GuiModule->InstantShowOverlay(*this);
  else ShowOverlay();
}

void LoadingOverlay::showBehindDialogs() {
  Show("", true);
  // This has to follow Show(), which may itself have just moved the cover forward.
  object().setSiblingIndex(0);
}

// Called every few seconds. So the cover begins anew only if the names have changed.
void LoadingOverlay::showWaitingFor(const std::string& names) {
  // Both conditions are needed: if the very first call has empty names, they equal the initial
  // m_Awaited, and only the different id brings up the cover. A needless Show() would set the
  // progress back to 0.
  const bool areKnown = std::exchange(m_Awaited, names) == names;
  if (!areKnown || m_LocalizationId != WAITING_LOC) Show(WAITING_LOC);
}

void LoadingOverlay::HideIfShowedFor(const std::string& localizationId) {
  // If another text has replaced this one meanwhile, the cover stays for the newer wait.
  if (m_LocalizationId == localizationId) Leave();
}

void LoadingOverlay::Leave() {
  if (isOverlayShown()) HideOverlay();
}

void LoadingOverlay::Initialize() {
  const std::string stage = m_SeasonManager ? m_SeasonManager->rawData().seasonUiSettings.loadingImage : "";
  m_Heroes->setWorld(Content::find(stage, ".template") ? stage : "LoadingStage");
  m_Game->setText(GAME_NAME);
  m_Title->setText(title());
  UpdateProgress(0, false);
}

std::string LoadingOverlay::title() const {
  if (m_LocalizationId.empty()) return "";
  if (m_LocalizationId == WAITING_LOC && !m_Awaited.empty()) return translated("ID_WaitingForX", m_Awaited);
  return translated(m_LocalizationId);
}

void LoadingOverlay::ConnectEvents() {
  hear<SceneLoadProgressEvent>([this](auto& event) { UpdateProgress(event.progress, false); });
  hear<Events::UpdateLoadingEvent>([this](auto& event) { UpdateProgress(event.progress, event.forceInfinite); });
}

void LoadingOverlay::UpdateProgress(float progress, bool forceInfinite) {
  const bool isEndless = forceInfinite || m_LocalizationId == CONNECTING_LOC || m_LocalizationId == WAITING_LOC;
  m_Turning->setActive(isEndless);
  // At progress 0 neither sign is visible, unless the wait is endless. At 0.256 the circle is
  // filled to that part, and the number is 25, as the fraction is cut off.
  m_Progress->setActive(!isEndless && progress > 0);
  m_Circle->setAmount(std::clamp(progress, 0.f, 1.f));
  m_Percent->setText(NumberFormatting::Format(int(progress * 100)));
}

}  // namespace QV::Gui
