#include "engine/core/ComponentClass.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"

namespace engine {

// All icons of the icon typeface in a list that makes only the rows that are seen.
class IconList : public Component {
 public:
  void onStarted() override {
    auto names = iconNames();
    m_Rows->show(int(names.size()), [names](int index, Object& cell) {
      cell.below<Image>()->setSprite(names[size_t(index)]);
      cell.below<Label>()->setText(names[size_t(index)]);
    });
  }
  FIELDS(m_Rows)

 private:
  Ref<RowList> m_Rows;
};
COMPONENT(IconList)

}  // namespace engine
