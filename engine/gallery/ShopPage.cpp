/*
 * Runs a shop page with a countdown, a glint on the offer and a dialog between choosing and
 * buying. ask() remembers the item in m_Wanted and opens the dialog; buy() marks that item as
 * sold, lets the coins run down and calls close(), which forgets the item and fades the dialog
 * out. The fades share m_Fade, so a new one replaces the one before.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"

namespace engine {
namespace {
constexpr int DAY = 24 * 60 * 60;

// 3725 seconds become 01:02:05.
std::string clock(int seconds) {
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
  return text;
}
std::string grouped(int amount) {
  std::string digits = std::to_string(amount);
  // Goes from right to left, so that a comma doesn't shift the places still to come: 1234567
  // becomes 1234,567 and then 1,234,567.
  for (int i = int(digits.size()) - 3; i > 0; i -= 3) digits.insert(size_t(i), ",");
  return digits;
}
}  // namespace

// Something on offer: a card with a button that asks the page to sell it.
class ShopItem : public Component {
 public:
  const std::string& name() const { return m_Name->text(); }
  const std::string& sprite() const { return m_Icon->sprite(); }
  // The text on the button, which the question repeats. The page calculates with coins(), so the
  // two have to agree.
  const std::string& price() const { return m_Buy->get<Label>()->text(); }
  int coins() const { return m_Coins; }
  void setSold() { m_Buy->setInteractable(false); }
  FIELDS(m_Name, m_Icon, m_Buy, m_Coins)

 private:
  Ref<Label> m_Name;
  Ref<Image> m_Icon;
  Ref<Button> m_Buy;
  int m_Coins = 0;  // the price
};
COMPONENT(ShopItem)

// An example of a shop: a countdown, and a dialog before each purchase.
class ShopPage : public Component {
 public:
  void onEnabled() override {
    start(countDown());
    start(shine());
  }

  void ask(Ref<ShopItem> item) {
    m_Wanted = item;
    m_Question->setText("Buy <color=action>" + item->name() + "</color> for " + item->price() + "?");
    m_Picture->setSprite(item->sprite());
    m_Confirm->setInteractable(item->coins() <= m_Owned);
    m_Dialog->object().setActive(true);
    fade(1);
    m_Window->setLocalScale({0.8f, 0.8f, 1});
    scaleTo(*m_Window, 1, 0.25f).ease(Ease::OutBack).unscaled();
  }
  void buy() {
    // close() clears m_Wanted, so a second click while the dialog fades out buys nothing.
    if (!m_Wanted) return;
    m_Wanted->setSold();
    int left = m_Owned - m_Wanted->coins();
    tweenValue(
        this, [this] { return m_Owned; }, [this](int coins) { m_Coins->setText(grouped(m_Owned = coins)); }, left,
        0.6f);
    close();
  }
  void close() {
    m_Wanted = nullptr;
    fade(0);
    // The dialog stays active until the fade ends, or nobody would see it.
    m_Fade.onComplete([this] { m_Dialog->object().setActive(false); });
  }
  FIELDS(m_Offer, m_Coins, m_Left, m_Dialog, m_Window, m_Question, m_Picture, m_Confirm, m_Owned)

 private:
  void fade(float alpha) {
    m_Fade.kill();
    m_Fade = fadeTo(*m_Dialog, alpha, 0.15f).unscaled();
  }
  Routine countDown() {
    // Runs from 23:59:59 down to 00:00:00, as the remainder lies between 0 and DAY - 1. It is
    // taken in 64 bits and only then fits an int.
    for (;; co_await unscaledSeconds(1))
      m_Left->setText("<icon=clock> " + clock(DAY - 1 - int(int64_t(Time::date()) % DAY)));
  }

  Routine shine() {
    // The glint takes 0.9 of the 2.5 seconds, which leaves a pause of 1.6. It has to go back to 0
    // first, as the tween starts from the current value.
    for (;; co_await unscaledSeconds(2.5)) {
      m_Offer->setGlint(0);
      tween(*m_Offer, &Image::glint, &Image::setGlint, 1, 0.9f).ease(Ease::Linear).unscaled();
    }
  }

  Ref<Image> m_Offer;
  Ref<Label> m_Coins, m_Left, m_Question;
  Ref<Group> m_Dialog;
  Ref<Object> m_Window;
  Ref<Image> m_Picture;
  Ref<Button> m_Confirm;
  Tween m_Fade;
  int m_Owned = 12400;
  Ref<ShopItem> m_Wanted;
};
COMPONENT(ShopPage)
OPERATION(ShopPage, ask)
OPERATION(ShopPage, buy)
OPERATION(ShopPage, close)

}  // namespace engine
