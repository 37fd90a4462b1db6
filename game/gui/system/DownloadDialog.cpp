// Asks whether content that the game needs may be downloaded, shows how much of it has come, and offers to try again
// after a failure.
#include "engine/interface/Image.h"
#include "framework/download/AssetDownloadEvent.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

class DownloadDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  bool NeedBlockRefresh() const override { return true; }
  void ShowFor(const AssetDownloadEvent& event) {
    if (m_Download) m_Download->Cancel();
    m_Download = event.download;
    m_Download->isShown = true;
    ShowDialog();
    if (isActive()) Initialize();  // it is still open from the last download
  }
  void Initialize() override {
    const DownloadState state = m_Download ? m_Download->state : DownloadState::Finished;
    m_State = state;
    const bool isLoading = state == DownloadState::Loading, hasFailed = state == DownloadState::Failed;
    m_Text->setText(hasFailed    ? errorText()
                    : isLoading  ? translated("ID_Downloading")
                    : m_Download ? translated(m_Download->dialogText)
                                 : "");
    constexpr double MEGABYTE = 1 << 20;
    char size[32];
    std::snprintf(size, sizeof size, "%.1f", std::max(0.1, double(m_Download ? m_Download->size : 0) / MEGABYTE));
    m_Size->setText(translated("ID_XMegabytes", size));
    m_Progress->object().setActive(isLoading);
    m_Answers->setActive(!isLoading || canStop());
    m_Yes->object().setActive(!isLoading);
    m_Yes->get<Label>()->setText(translated(hasFailed ? "ID_Retry" : "ID_Download"));
    m_No->object().setActive(!hasFailed || (m_Download && m_Download->canCancelOnError));
    m_No->get<Label>()->setText(translated(hasFailed || isLoading ? "ID_Cancel" : "ID_No"));
  }
  void onFrame() override {
    if (!m_Download) return;
    m_Progress->setAmount(m_Download->progress);
    if (m_Download->state == DownloadState::Finished) closeAtOnce();
    else if (m_Download->state != m_State) {
      // Whoever has made space and taps "Retry" is asked then. The answer lies where that button was.
      if (m_Download->state == DownloadState::Asking) start(menu().untilSeen(3, 0.8));
      Initialize();
    }
  }
  // If another window takes this one's place while the question is open, the download is refused, as its caller waits
  // for an answer. It is refused before this window fades away, as the next download may be asked for meanwhile.
  void Hide() override {
    if (m_Download) {
      m_Download->isShown = false;
      if (m_Download->state == DownloadState::Asking || m_Download->state == DownloadState::Failed)
        m_Download->Cancel();
    }
    GUIDialog::Hide();
  }
  void OnBack() override { refuse(); }
  void agree() { m_Download->Ok(); }
  void refuse() {
    if (m_State != DownloadState::Loading || canStop()) m_Download->Cancel();
  }
  FIELDS(m_Text, m_Size, m_Progress, m_Answers, m_Yes, m_No)

 private:
  // Closes the window only if no window is opening or closing; otherwise a later frame tries again. HideDialog would
  // wait by itself, and might then close the window that asks about the next download.
  void closeAtOnce() {
    if (m_GuiModule->isDialogInIdleState()) HideDialog();
  }
  bool canStop() const { return m_Download && m_Download->canCancelInProgress; }
  std::string errorText() const {
    switch (m_Download->error) {
      case DownloadError::NotEnoughDiskSpace: return translated("ID_NoSpace");
      case DownloadError::Unknown: return translated("ID_DownloadFailed");
      default: return translated("ID_UnableToConnectToServer");
    }
  }
  std::shared_ptr<AssetDownload> m_Download;
  DownloadState m_State{};
  Ref<Label> m_Text, m_Size;
  Ref<Bar> m_Progress;
  Ref<Object> m_Answers;
  Ref<Button> m_Yes, m_No;
};
COMPONENT(DownloadDialog)
OPERATION(DownloadDialog, agree)
OPERATION(DownloadDialog, refuse)
OPENED_BY(DownloadDialog, AssetDownloadEvent, IS_SYSTEM)

}  // namespace QV::Gui
