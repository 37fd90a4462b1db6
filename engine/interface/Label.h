#pragma once
// A text in a rectangle. A text that is too large for its place becomes smaller, down to its smallest size. With
// hugs=yes the rectangle takes the size of the text instead (the height alone, where it is wrapped). Sizes are right at
// once after a change. Text.h lists the tags.
//
// A text that players write has no tags (hasTags=no). If it is too large for its place even at its smallest size, it is
// cut and ends with "…". Limiting the number of characters can't prevent this, as some are ten times as wide as others.
// With runsOn=yes, as in a text field, the text isn't cut.

#include "engine/interface/Graphic.h"
#include "engine/pictures/Text.h"

namespace engine {

ENUM(TextHeight, uint8_t, Top, Middle, Bottom)

class Label : public Graphic {
 public:
  const std::string& text() const { return m_Text; }
  void setText(std::string_view text);
  float size() const { return m_Size; }
  void setSize(float size) { change(m_Size, size); }
  void setSmallest(float size) { change(m_Smallest, size); }
  void setSide(TextSide side) { change(m_Side, side); }
  void setHeight(TextHeight height) { change(m_Height, height); }
  void setWrapped(bool isWrapped) { change(m_IsWrapped, isWrapped); }

  // How many characters are seen, from the first one on; -1: all.
  int visibleCharacters() const { return m_VisibleCharacters; }
  void setVisibleCharacters(int count) { change(m_VisibleCharacters, count); }
  int characterCount() const { return shaped().characterCount(); }

  Vector2 preferredSize() const { return preferredSize(m_Text, 0); }  // on one line, at its largest
  Vector2 preferredSize(std::string_view text, float width) const;    // wrapped where a width is given
  float fittedSize() const { return laidOut().size; }                 // the size at which the characters are seen
  bool isWhole() const { return laidOut().layout.isWhole; }           // else it ends with dots
  Area textArea() const;                    // what the characters cover, in the object's own space
  std::string linkAt(Vector2 point) const;  // empty: no link is there
  float edgeOf(int character) const;        // x where this character begins; behind the last one: where the text ends

  void onFilled() override;
  void onResized() override;
  FIELDS(m_Text, m_Typeface, m_Size, m_Smallest, m_Side, m_Height, m_IsWrapped, m_Hugs, m_IsUpperCase, m_HasTags,
         m_RunsOn, m_Spacing, m_Leading, m_Margin, m_Below, m_Outline, m_OutlineColor, m_Shadow, m_ShadowColor,
         m_Weight, m_VisibleCharacters)

 protected:
  void draw(Drawing& drawing, const Plane& plane) override;

 private:
  struct LaidOut {
    Text::Layout layout;
    float size;
    Vector2 corner;  // upper left, in the object's own space
    Vector2 space;   // that it was laid out for
    int glyphVersion;
  };
  template <class T> void change(T& field, T value) {
    if (field == value) return;
    field = value;
    m_LaidOut.reset();
    hug();
    redraw();
  }
  void hug();
  Text::Look look() const { return {m_Typeface, m_IsUpperCase, m_HasTags, m_Spacing}; }
  const Text& shaped() const;
  Text::Layout layOut(Text::Room& room, Vector2 space) const;
  const LaidOut& laidOut() const;

  std::string m_Text, m_Typeface = "body";
  float m_Size = 32, m_Smallest = 0;  // a long text shrinks down to m_Smallest; 0: down to 0.6 of m_Size
  TextSide m_Side = TextSide::Center;
  TextHeight m_Height = TextHeight::Middle;
  bool m_IsWrapped = false, m_Hugs = false, m_IsUpperCase = false, m_HasTags = true, m_RunsOn = false;
  float m_Spacing = 0, m_Leading = 1;
  Vector2 m_Margin;
  Color m_Below;        // tints the lower end of each line
  float m_Outline = 0;  // the outline's width, as a part of the font size; m_Shadow and m_Weight are such parts, too
  Color m_OutlineColor{0, 0, 0, 1};
  Vector2 m_Shadow;  // how far the shadow is moved away from the text; 0,0: no shadow
  Color m_ShadowColor{0, 0, 0, 0.6f};
  float m_Weight = 0;  // makes strokes thicker
  int m_VisibleCharacters = -1;

  mutable std::optional<Text> m_Shaped;
  mutable std::optional<LaidOut> m_LaidOut;
};

}  // namespace engine
