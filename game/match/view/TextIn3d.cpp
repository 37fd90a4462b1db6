#include "game/match/view/TextIn3d.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"

using namespace engine;

namespace QV::Graphic {

COMPONENT(TextIn3d)
COMPONENT(NamesGiveWay)

void TextIn3d::UpdateText(std::string_view text, Color color) {
  m_Text->setText(text);
  UpdateColor(color);
  m_IsSeen = true;
}

void TextIn3d::UpdateColor(Color color) {
  m_Text->setColor(color);
  m_Alpha = color.a;
}

float TextIn3d::GetWidth() const { return (m_Text->preferredSize().x + 8) * object().localScale().x; }

void TextIn3d::fadeTo(bool isSeen) {
  constexpr float SECONDS = 0.15f;
  m_IsSeen = isSeen;
  const float step = Time::unscaledDelta() / SECONDS,
              alpha = std::clamp(m_Text->alpha() + (isSeen ? step : -step), 0.f, m_Alpha);
  if (alpha != m_Text->alpha()) m_Text->setAlpha(alpha);
}

// The object's component that shows a name; null: it has none. Numbers and the like are texts of other classes.
static TextIn3d* nameOn(const Object& object) {
  for (const auto& component : object.components()) {
    Component& one = *component;
    if (typeid(one) == typeid(TextIn3d)) return static_cast<TextIn3d*>(&one);
  }
  return nullptr;
}

void NamesGiveWay::onLateFrame() {
  // Of names that overlap, only the one nearest to the camera's hero is seen. A seen name counts as STAYS units nearer,
  // and a hidden one as APART units wider: this keeps names from blinking when heroes move a little.
  constexpr float STAYS = 2, APART = 16;
  struct Name {
    TextIn3d* text;
    float distance;
    Vector2 middle, half;
  };
  std::vector<Name> names;
  for (const auto& child : object().children()) {
    auto* text = child->isActive() ? nameOn(*child) : nullptr;
    if (!text) continue;
    const float distance = (text->place() - m_Camera->position()).length() - (text->isSeen() ? STAYS : 0);
    const Vector2 size{text->GetWidth() + (text->isSeen() ? 0 : APART),
                       child->rect()->size().y * child->localScale().y};
    names.push_back({text, distance, child->localPosition().xy(), size / 2});
  }
  std::ranges::sort(names, {}, &Name::distance);
  for (auto name = names.begin(); name != names.end(); ++name)
    name->text->fadeTo(std::none_of(names.begin(), name, [&](const Name& nearer) {
      const Vector2 way = nearer.middle - name->middle, room = nearer.half + name->half;
      return nearer.text->isSeen() && std::abs(way.x) < room.x && std::abs(way.y) < room.y;
    }));
}

}  // namespace QV::Graphic

namespace QV::Game {

COMPONENT(IngameText)

Color IngameText::GetColorByType(TextType type) {
  const auto& colors = Graphic::ColorPreset::get();
  switch (type) {
    case damage: return colors.dealDamage;
    case hurt: return colors.hurt;
    case heal: return colors.heal;
    case kevlar: return colors.kevlar;
    case levelUp: return colors.weaponLevelUp;
    default: return {};
  }
}

namespace {
constexpr float RISE = 0.13f, SETTLE = 0.25f, SINK = IngameText::LENGTH - RISE - SETTLE;  // seconds
constexpr float RISES_TO = 70, SETTLES_AT = 64;                                           // units of the canvas
// ShowStart() moves the text by only this part of the changes in Step::height.
constexpr float SWING = 0.25f;

struct Step {
  float height, size;  // the size in parts of the largest
};
Step stepAt(float seconds) {
  if (seconds < RISE) return {RISES_TO * seconds / RISE, 0.67f};
  seconds -= RISE;
  if (seconds < SETTLE) return {mix(RISES_TO, SETTLES_AT, seconds / SETTLE), mix(0.67f, 1.f, seconds / SETTLE)};
  const float left = 1 - (seconds - SETTLE) / SINK;
  return {SETTLES_AT * left, left};
}
}  // namespace

void IngameText::ShowStart(std::string_view text, Vector3 place, Color color, float scale, Vector2 way) {
  m_Text->setText(text);
  m_Text->setColor(color);
  m_Anim.kill();
  auto show = [this, scale, way](float t) {
    const Step step = stepAt(t * LENGTH);
    hudOffset = way * SETTLES_AT + normalized(way) * ((step.height - SETTLES_AT) * SWING);
    object().setLocalScale(Vector3::one() * (step.size * scale));
  };
  show(0);  // sets hudOffset, which stayAt() adds to the place and settlesAt() takes off again
  stayAt(place);
  m_Anim =
      Tween::make(this, LENGTH, nullptr, show).ease(Ease::Linear).onComplete([this] { object().setActive(false); });
  object().setActive(true);
}

void IngameText::showUnder(Object& hero, std::string_view text, Color color, float scale) {
  constexpr float FIRST = 1.4f;  // how far the first line is below the hero, as a multiple of SETTLES_AT
  const auto isThere = [&](const auto& sign) {
    const auto* other = sign->isActive() ? sign->template get<IngameText>() : nullptr;
    return other && other->m_TargetTransform.get() == &hero && other->m_Line == m_Line;
  };
  for (m_Line = 0; std::ranges::any_of(m_HudCamera->object().children(), isThere);) m_Line++;
  ShowStart(text, hero.position(), color, scale, {0, -FIRST - float(m_Line)});
  m_TargetTransform = &hero;
}

Vector2 IngameText::settlesAt(Vector2 way) const {
  return object().localPosition().xy() - hudOffset + way * SETTLES_AT;
}

void IngameText::onDisabled() {
  m_Anim.kill();
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
