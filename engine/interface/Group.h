#pragma once
// What counts for everything below an object: how much it has faded, whether it can be used, and where it may be seen.

#include "engine/interface/Graphic.h"

namespace engine {

class Group : public Component, public Veil {
 public:
  float alpha() const { return m_Alpha; }
  void setAlpha(float alpha) { m_Alpha = alpha; }
  float opacity() const override { return m_Alpha; }

  // Below an unusable group nothing can be pressed. The group looks the same as before, since it is often unusable only
  // while something moves. A group that lets touches through is seen, but doesn't stop fingers.
  bool isInteractable() const { return m_IsInteractable; }
  void setInteractable(bool isInteractable) { m_IsInteractable = isInteractable; }
  bool blocksTouches() const { return m_BlocksTouches; }
  bool ignoresParents() const { return m_IgnoresParents; }

  static bool isUsable(const Object& object);  // whether all groups above let it be used

  void onEnabled() override { Graphic::s_Changes++; }
  void onDisabled() override { Graphic::s_Changes++; }
  FIELDS(m_Alpha, m_IsInteractable, m_BlocksTouches, m_IgnoresParents)

 private:
  float m_Alpha = 1;
  bool m_IsInteractable = true, m_BlocksTouches = true, m_IgnoresParents = false;
};

Tween fadeTo(Group& group, float alpha, float seconds);

// The base of everything that a finger can use, such as buttons. After setInteractable(false) it can't be used, and
// looks grey.
class Usable : public Component, public Veil {
 public:
  bool isInteractable() const { return m_IsInteractable; }
  void setInteractable(bool isInteractable) { m_IsInteractable = isInteractable; }
  bool isUsable() const { return m_IsInteractable && Group::isUsable(object()); }
  bool isDull() const override { return !m_IsInteractable && m_DullsWhenUnusable; }
  FIELDS(m_IsInteractable, m_DullsWhenUnusable)

 private:
  bool m_IsInteractable = true, m_DullsWhenUnusable = true;
};

// Shows what lies below only inside its rectangle.
class Mask : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  // How far the sides of the opening lie inside the rectangle, or outside where negative.
  struct Inset {
    float left = 0, bottom = 0, right = 0, top = 0;
    FIELDS(left, bottom, right, top)
  };
  const Inset& inset() const { return m_Inset; }
  void setInset(const Inset& inset) { m_Inset = inset; }
  Opening on(const Matrix& sheet) const;

  void onEnabled() override { Graphic::s_Changes++; }
  void onDisabled() override { Graphic::s_Changes++; }
  FIELDS(m_Inset)

 private:
  Inset m_Inset;
};

// Keeps a rectangle that fills its canvas clear of what a camera, corner or bar of the device covers. Where there is
// more room than `widest`, the rectangle stands in the middle. To add it, write in a .template file:
// `Page fill SafeArea widest=1080`
class SafeArea : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  float widest = 0;     // in units; 0: takes all there is
  bool isTall = false;  // reaches the upper and lower edge of the screen, even where something covers them

  void onCreated() override;
  void onFilled() override { follow(); }
  FIELDS(widest, isTall)

 private:
  void follow();
};

}  // namespace engine
