#include "engine/gallery/Preview.h"

#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Input.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/interface/Canvas.h"

namespace engine {
namespace {
class Preview : public Component {
 public:
  void onFrame() override {
    if (Input::wentDown(Key::Back)) Engine::current().quit();
    Object* original = Template::prototype(m_Name);  // a new object after each change of the template
    if (!original || original == m_Original) return;
    m_Original = original;
    if (m_Shown) m_Shown->destroy();
    m_Shown = Object::create("Stage", &object());
    m_Shown->setActive(false);
    m_Shown->add<Rect>().setAnchors({0, 0}, {1, 1});
    m_Shown->rect()->setOffsets({}, {});
    Object& copy = original->copy(m_Shown);
    copy.setActive(true);  // templates of windows are off, until somebody opens the window
    for (Component* component : copy.all<Component>())
      if (needsServices(*component)) component->setEnabled(false);
    m_Shown->setActive(true);
  }
  std::string m_Name;

 private:
  // No services run here: components that need some are disabled, and only the look is shown.
  static bool needsServices(Component& component) {
    auto& lineage = component.componentClass().lineage();
    return std::any_of(lineage.begin(), lineage.end(), [](auto* part) { return part->inject != nullptr; });
  }
  Ref<Object> m_Original, m_Shown;
};
COMPONENT(Preview)
}  // namespace

void preview(Engine& engine, const std::string& name, const std::string& pictureFile) {
  if (!Content::find(name, ".template")) throw std::runtime_error("there is no template " + name);
  Object& sheet = Object::create("Preview");
  sheet.add<Canvas>();
  Template::create("backdrop", &sheet);
  sheet.add<Preview>().m_Name = name;
  if (pictureFile.empty()) return;
  ScriptedRun run(engine);
  run.wait(1);
  run.picture(pictureFile);
  engine.quit();
}

}  // namespace engine
