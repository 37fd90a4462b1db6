#pragma once
// All texts of the game, page by page, in each of its languages: for whoever writes and translates them.

#include "framework/modules/Scene.h"

namespace engine {
class Button;
class Label;
}  // namespace engine

namespace Corvane::Core {

class LocalizationModule;
class SceneLoader;

struct TextEntry : engine::Component {
  engine::Ref<engine::Label> m_Id, m_Text;
  FIELDS(m_Id, m_Text)
};

class TextBook : public GameManager {
 public:
  NEEDS(m_Localization, m_Loader)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;
  FIELDS(m_Language, m_Former, m_Next, m_Other, m_Page, m_Entries, m_Kind, m_OtherScene)

 private:
  using Line = std::pair<std::string, std::string>;
  std::vector<Line> texts() const;
  std::vector<Line> numbers() const;
  void show(int page);
  void speakNext();

  engine::Ref<engine::Button> m_Language, m_Former, m_Next, m_Other;
  engine::Ref<engine::Label> m_Page;
  std::vector<engine::Ref<TextEntry>> m_Entries;
  std::string m_Kind = "texts", m_OtherScene;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<SceneLoader> m_Loader;
  int m_Shown = 0;
};

}  // namespace Corvane::Core
