#pragma once
// Shows a menu picture or a linked one in a window. The picture stays in memory only while it is seen.
//
//   Card RemoteImage picture=Maps/FFA_Map_1 fills=yes 600x300
//
// Another object, named by `usual`, is shown as long as there is no picture, such as while a linked one is loading:
//
//   Picture fill RemoteImage usual=Hero
//   Hero    HeroImage 400x400
//
// The window's code sets the picture: m_Picture->setPicture(event.picture);

#include "engine/core/Task.h"
#include "engine/interface/Image.h"

namespace Corvane::Core {

class RemoteImage : public engine::Image {
 public:
  const std::string& picture() const { return m_Picture; }
  void setPicture(std::string_view name);  // name of a menu picture, or a link; empty: no picture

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
  bool m_Fills = false;    // true: fills the place, and what sticks out is cut off; false: all of the picture is seen
  bool m_Repeats = false;  // true: beyond its edges, the picture begins again
  engine::OptionalRef<engine::Object> m_Usual;  // shown as long as there is no picture
};

}  // namespace Corvane::Core
