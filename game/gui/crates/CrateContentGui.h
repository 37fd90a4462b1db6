#pragma once
#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "game/gui/widgets/RewardGui.h"

namespace QV::Meta {
class CratesManager;
}

namespace QV::Gui {

// A crate and all that it may hold, with the chances by which it is drawn: `Content crate-content`
class CrateContentGui : public GUIElement {
 public:
  void Construct(Meta::LegendsManager& heroes, Meta::CratesManager& crates);
  void show(const std::string& crateId, const std::string& description = "");
  void Initialize() override;
  void fit(Rect& window, float around) const;  // makes it as high as all odds need, if they aren't too many
  FIELDS(m_Crate, m_Glow, m_Description, m_Odds)

 private:
  float height() const;

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::CratesManager> m_CratesManager;
  std::string m_CrateId, m_Text;
  Ref<MeshImage> m_Crate;
  Ref<Image> m_Glow;
  Ref<Label> m_Description;
  Ref<RowList> m_Odds;
};

}  // namespace QV::Gui
