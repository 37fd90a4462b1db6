#pragma once
// A menu picture or a linked one in a window. It is held only while it is seen.
//
//   Card RemoteImage picture=Maps/FFA_Map_1 fills=yes 600x300
//
// Another object can stand in its place until the picture has come, and for good if it can't be had:
//
//   Picture fill RemoteImage usual=Hero       m_Picture->setPicture(event.picture);
//   Hero    HeroImage 400x400

#include "engine/core/Task.h"
#include "engine/interface/Image.h"

namespace Corvane::Core {

class RemoteImage : public engine::Image {
 public:
  const std::string& picture() const { return m_Picture; }
  void setPicture(std::string_view name);  // of the content, or a link; "": none

  void onEnabled() override;
  void onDisabled() override;
  void onResized() override;
  FIELDS(m_Picture, m_Fills, m_Repeats, m_Usual)

 protected:
  void draw(engine::Drawing& drawing, const engine::Plane& plane) override;

 private:
  engine::Task<> show();
  void put(std::shared_ptr<engine::Texture> picture);
  void fit();
  engine::Vector2 scaleOf(const engine::Texture& picture) const;
  std::string m_Picture;
  bool m_Fills = false;    // it fills the place, and what is too long is cut off; else all of it is seen
  bool m_Repeats = false;  // the picture repeats itself where more than the whole of it is shown
  engine::OptionalRef<engine::Object> m_Usual;  // on as long as there is no picture
};

}  // namespace Corvane::Core
