#pragma once
// Something that cameras see. A derived class says in show() what it looks like in the present frame.

#include "engine/core/Object.h"

namespace engine {

class Camera;
class Sight;
struct Ray;

class Visible : public Component {
 public:
  void onEnabled() override;
  void onDisabled() override;
  static const std::vector<Visible*>& all() { return s_All; }  // the active ones

  virtual void show(Sight& sight, const Camera& camera) = 0;
  // How far away a ray meets the box around it; none, if it passes by or there is no box.
  virtual std::optional<float> meets(const Ray&) const { return std::nullopt; }

 private:
  size_t m_Place = 0;
  static inline std::vector<Visible*> s_All;
};

}  // namespace engine
