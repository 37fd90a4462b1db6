/*
 * Provides the movements around a revealed reward: a trembling rectangle, pictures that pulse in a
 * ring, and cards that fly into a progress bar. Both widgets copy a template object for each
 * picture, keep the copies in a list, and destroy them on the next show() or when they are
 * disabled. Their delays count from the call of show(), so the caller can line them up with the
 * landing of the reward.
 */
#include "game/gui/crates/RewardEffects.h"

#include "engine/core/Random.h"

namespace QV::Gui {

COMPONENT(CurrencyParticlesEffectGui)
COMPONENT(BigHeroCardsProgressGui)

Tween quake(Rect& rect, float far) {
  // The swing falls with the square of the time left: all of `far` at the start, a quarter at half
  // time, 0 at the end. Positions are set outright, not added, so the rectangle has to have its
  // resting place at {0, 0}.
  constexpr float SECONDS = 0.4f;
  return Tween::make(
             &rect, SECONDS, [] {},
             [&rect, far](float t) {
               const float left = far * (1 - t) * (1 - t);
               rect.setAnchoredPosition({std::sin(t * 43) * left, std::cos(t * 57) * left});
             })
      .ease(Ease::Linear);
}

static void destroyAll(std::vector<Ref<Object>>& objects) {
  for (auto& object : objects)
    if (object) object->destroy();
  objects.clear();
}

// ---- Small pictures

void CurrencyParticlesEffectGui::show(const std::string& sprite, int amount, float delay) {
  constexpr int LEAST = 5, MOST = 12;
  constexpr float NEAREST = 280, FARTHEST = 430, ALL_IN = 0.6f;
  // This comes before the check for an empty sprite, so that a call with an empty one removes the
  // old pictures.
  clear();
  if (sprite.empty()) return;
  // One picture stands for ten of the amount, within limits: 30 gives 5, 80 gives 8 and 500 gives
  // 12.
  const int count = std::clamp(amount / 10, LEAST, MOST);
  const float turn = Random::between(0.f, 360.f);
  for (int i = 0; i < count; i++) {
    Object& icon = m_Icon->object().copy(&object());
    m_Icons.push_back(icon);
    const float angle = toRadians(turn + 360.f * float(i) / float(count));
    const float away = Random::between(NEAREST, FARTHEST);
    icon.rect()->setAnchoredPosition({std::cos(angle) * away, std::sin(angle) * away});
    auto& image = *icon.get<Image>();
    image.setSprite(sprite);
    image.setAlpha(0);
    icon.setActive(true);
    icon.setLocalScale(Vector3::one() * Random::between(0.94f, 1.28f));
    // The pictures appear one by one within 0.6 seconds; five of them start 0.12 apart.
    const float from = delay + ALL_IN * float(i) / float(count), pace = Random::between(0.6f, 0.95f);
    fadeTo(image, 1, 0.25f).delay(from).unscaled();
    // The pulsing waits until the fade above is over, which takes 0.25 seconds, as both change the
    // alpha.
    delayedCall(&icon, from + 0.35f, [&icon, &image, pace] {
      fadeTo(image, 0.5f, pace).ease(Ease::InOutQuad).loops(-1, Tween::Loop::BackAndForth).unscaled();
      scaleTo(icon, 0.7f, pace).ease(Ease::InOutQuad).loops(-1, Tween::Loop::BackAndForth).unscaled();
    }).unscaled();
  }
}
void CurrencyParticlesEffectGui::clear() { destroyAll(m_Icons); }
void CurrencyParticlesEffectGui::onDisabled() {
  clear();
  GUIElement::onDisabled();
}

// ---- A hero's cards

void BigHeroCardsProgressGui::show(int previousCards, int maxCards, int addedCards, int level, Vector3 from,
                                   float delay) {
  constexpr int LEAST = 6, MOST = 15, CARDS_EACH = 15;
  constexpr float EVERY = 0.05f, SPREADS = 0.25f, FLIES = 0.3f;
  clear();
  // showCount() divides by this, so it is set first.
  m_MaxCards = maxCards;
  m_Level->setText(NumberFormatting::Format(level));
  m_Added->setText(addedCards > 0 ? translated("ID_SymbolPlusX", NumberFormatting::Format(addedCards)) : "");
  m_Added->object().setLocalScale({0, 0, 1});
  showCount(previousCards);
  auto& group = *get<Group>();
  group.setAlpha(0);
  m_Flight = Sequence(this).insert(delay, fadeTo(group, 1, 0.2f));
  if (addedCards > 0) {
    // Rounded up, one card flies for 15 added: 100 give 7, while 20 would give 2 and are raised to
    // 6, and 300 are held at 15.
    const int count = std::clamp((addedCards + CARDS_EACH - 1) / CARDS_EACH, LEAST, MOST);
    // The cards gather before the first one leaves. With 7 cards the last starts at 0.3 and has
    // spread by 0.55, and the first flies at 0.7 seconds after the delay.
    const float arrive = delay + EVERY * float(count) + 0.35f;
    const float unit = object().scale().x;
    for (int i = 0; i < count; i++) {
      Object& card = m_Card->object().copy(&object());
      m_Cards.push_back(card);
      auto& image = *card.get<Image>();
      image.setAlpha(0);
      card.setActive(true);
      card.setPosition(from);
      const Vector3 spread = from + Vector3{Random::between(-360.f, 360.f), Random::between(-260.f, 260.f), 0} * unit;
      const float at = delay + EVERY * float(i), flies = arrive + EVERY * float(i);
      m_Flight.insert(at, fadeTo(image, 1, 0.08f))
          .insert(at, moveTo(card, spread, SPREADS).ease(Ease::OutBack))
          .insert(flies, moveLocalTo(card, {}, FLIES).ease(Ease::InQuad))
          .insert(flies + FLIES - 0.07f, fadeTo(image, 0, 0.07f));
    }
    // The count starts to climb when the first card reaches the bar.
    m_Flight
        .insert(arrive + FLIES, tweenValue(
                                    this, [this] { return m_Shown; }, [this](int cards) { showCount(cards); },
                                    previousCards + addedCards, 0.3f + EVERY * float(count)))
        .insert(arrive + 0.35f, scaleTo(m_Added->object(), 1, 0.4f).ease(Ease::OutBack));
  }
  m_Flight.unscaled();
}
void BigHeroCardsProgressGui::showCount(int cards) {
  m_Shown = cards;
  // More cards than the level needs fill the bar and no more, though the text shows the full
  // number. Without a next level the bar is full and nothing is divided.
  m_Bar->setAmount(m_MaxCards > 0 ? std::clamp(float(cards) / float(m_MaxCards), 0.f, 1.f) : 1);
  m_Count->setText(m_MaxCards > 0 ? NumberFormatting::Format(cards) + " / " + NumberFormatting::Format(m_MaxCards)
                                  : translated("ID_MaxedOut"));
}
void BigHeroCardsProgressGui::clear() {
  // The flight still moves the cards, so it is stopped before they are destroyed.
  m_Flight.kill();
  destroyAll(m_Cards);
}
void BigHeroCardsProgressGui::onDisabled() {
  clear();
  GUIElement::onDisabled();
}

}  // namespace QV::Gui
