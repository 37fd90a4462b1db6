// Parts of a window whose size follows what is in them.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollView.h"

namespace Corvane::Core {
using namespace engine;

// Labels below this object that have the same font size in the template keep a common size, also when a language needs
// more room in one of them. To add it, write in a .template file: `Answers Row + FontSizeAlignerGroup`
class FontSizeAlignerGroup : public Component {
 public:
  void onLateFrame() override {
    if (std::exchange(m_TreeChanges, Object::treeChanges()) != Object::treeChanges()) collect();
    for (const Aligner& aligner : m_Aligners)
      if (aligner.hasChanged()) return align();
  }

 private:
  struct Aligner {
    Ref<Label> label;
    float size;        // the label's font size in the template
    std::string text;  // the text that was last measured
    Vector2 space;
    bool hasChanged() const { return label && (label->text() != text || !(label->object().rect()->size() == space)); }
  };
  void collect() {
    auto isKnown = [this](Label* label) {
      return std::any_of(m_Aligners.begin(), m_Aligners.end(), [=](auto& known) { return known.label.get() == label; });
    };
    for (auto* label : object().all<Label>())
      if (!isKnown(label)) m_Aligners.push_back({label, label->size()});
  }
  void align() {
    std::map<float, float> fitting;  // from a font size in the template to the size at which all labels with it fit
    for (Aligner& aligner : m_Aligners) {
      if (!aligner.label) continue;
      aligner.text = aligner.label->text();
      aligner.space = aligner.label->object().rect()->size();
      aligner.label->setSize(aligner.size);
      float& size = fitting.emplace(aligner.size, aligner.size).first->second;
      if (!aligner.text.empty()) size = std::min(size, aligner.label->fittedSize());
    }
    for (Aligner& aligner : m_Aligners)
      if (aligner.label) aligner.label->setSize(fitting.at(aligner.size));
  }
  std::vector<Aligner> m_Aligners;
  uint32_t m_TreeChanges = 0;
};
COMPONENT(FontSizeAlignerGroup)

// A window that is only as high as its list needs, and at most as high as the template says. If the template stretches
// the window over the screen, the window keeps at least the template's margins. To add it, write in a .template file:
// `Window 860x1100 FitsList`
class FitsList : public Component {
 public:
  void onCreated() override { m_Most = object().rect()->sizeDelta().y; }
  void onLateFrame() override {
    const auto& view = *Ref<ScrollView>(object().below<ScrollView>());
    const Vector2 delta = object().rect()->sizeDelta();
    const float spare = view.area().size().y - view.content().size().y;
    object().rect()->setSizeDelta({delta.x, std::min(m_Most, delta.y - spare)});
  }

 private:
  float m_Most = 0;
};
COMPONENT(FitsList)

}  // namespace Corvane::Core
