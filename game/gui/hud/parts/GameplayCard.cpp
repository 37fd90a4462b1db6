#include "game/gui/hud/parts/GameplayCard.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {

using namespace engine;

COMPONENT(GameplayCard)

void GameplayCard::CleanUp() {
  m_Sequence.kill();
  for (Object* part : {&m_Texture->object(), &m_Glow->object(), &m_TextGlow->object(), &m_TextGroup->object()})
    part->setLocalScale({0, 0, 0});
}

void GameplayCard::Show(std::string_view sprite, const std::string& text, float scaleOfAll) {
  CleanUp();
  object().setLocalScale(Vector3::one() * scaleOfAll);
  m_Texture->setSprite(sprite);
  m_LocalizedText->setText(text);
  m_TextGroup->setAlpha(1);
  object().setActive(true);

  // Each part pops up, goes on growing or shrinking a little, and is sucked away.
  constexpr float D = 0.35f;
  m_Sequence = Sequence(this);
  auto scale = [this](const Component& part, float at, float to, float seconds, Ease ease = Ease::Linear) {
    m_Sequence.insert(D + at, scaleTo(part.object(), to, seconds).ease(ease));
  };
  scale(*m_Texture, 0, 1.2f, 0.3f, Ease::OutBack);
  scale(*m_Texture, 0.3f, 1, 2.75f);
  scale(*m_Texture, 3.05f, 0, 0.3f, Ease::InBack);
  scale(*m_Glow, 0.1f, 1.2f, 0.3f, Ease::OutBack);
  scale(*m_Glow, 0.4f, 1, 2.68f);
  scale(*m_Glow, 3.08f, 0, 0.27f, Ease::InBack);
  scale(*m_TextGlow, 0.1f, 1, 0.3f, Ease::OutBack);
  scale(*m_TextGlow, 0.4f, 1.1f, 2.5f);
  scale(*m_TextGlow, 2.9f, 0, 0.3f);
  scale(*m_TextGroup, 0, 1, 0.3f, Ease::OutBack);
  scale(*m_TextGroup, 0.3f, 1.1f, 2.5f);
  auto fade = [this](float at, float to, float seconds, int loops = 1) {
    m_Sequence.insert(D + at,
                      fadeTo(*m_TextGroup, to, seconds).ease(Ease::Linear).loops(loops, Tween::Loop::BackAndForth));
  };
  fade(0.3f, 0.6f, 0.4f, 4);
  fade(2.8f, 0, 0.1f);
  fade(2.9f, 1, 0.015f, 6);  // flickers out
  fade(2.99f, 0, 0.015f);
  m_Sequence.atLeast(LENGTH).onComplete([this] {
    m_Sequence.kill();  // ends before the event is sent, as its listeners may show the next card
    OnAnimationComplete();
  });
}

}  // namespace QV::Gui
