// Tells in large words what the player did and what happened to his team, one message after the other.
#include <deque>

#include "framework/gui/WindowKit.h"
#include "game/flow/events/MatchEvents.h"

namespace QV::Gui {

// Turns match events into short animated banners and plays them in the order in which they came.
// Each event handler passes a Banner to tell, which queues it and starts it at once unless the
// previous one is still in its guaranteed time. showNext takes the oldest banner, clears what the
// last one left, and builds one sequence from the flash, the text and, where wanted, the icon and
// the eyes. It also sets the timer m_Next, which calls showNext again. Since the image and label
// objects are shared by all banners, each one has to reset what it uses.
class KillInfoWidget : public GUIWidget {
 public:
  void Initialize() override;
  void ConnectEvents() override;
  void onDisabled() override;
  FIELDS(m_Background, m_Text, m_Icon, m_Eyes)

 private:
  struct Banner {
    std::string text;
    std::string icon;  // none: the text alone
    float flash = 0.2f;
    bool hasEyes = false;
  };
  void tell(Banner banner);
  void showNext();
  void hide();
  void addText(Sequence& all);
  void addIcon(Sequence& all);
  void addEyes(Sequence& all);

  Ref<Image> m_Background, m_Icon;
  // Read once and then kept: a banner that is cut off can leave the icon away from its place, and
  // reading the position again would make that the new place.
  std::optional<Vector2> m_IconRest;
  Ref<Label> m_Text;
  std::vector<Ref<Image>> m_Eyes;
  std::deque<Banner> m_Waiting;
  Sequence m_Shown;
  Tween m_Next;
};
COMPONENT(KillInfoWidget)

// Seconds that a banner stays: STAYS_AT_LEAST if other banners wait, LEAVES_AT if none does.
static constexpr float STAYS_AT_LEAST = 0.8f, LEAVES_AT = 1.3f;

void KillInfoWidget::Initialize() { hide(); }

void KillInfoWidget::hide() {
  for (engine::Graphic* part : std::initializer_list<engine::Graphic*>{&*m_Background, &*m_Text, &*m_Icon})
    part->setAlpha(0);
  for (auto& eye : m_Eyes) eye->setAlpha(0);
}

void KillInfoWidget::ConnectEvents() {
  using namespace Events;
  hear<PlayerKilledByLocalEvent>([this](auto& event) {
    // A knockdown keeps the default flash of 0.2 and has no eyes; an elimination flashes at 0.4
    // and shows them.
    if (event.canRevive) tell({translated("ID_You_Knocked_X", event.playerName), "told-knockdown"});
    else tell({translated("ID_You_Eliminated_X", event.playerName), "told-elimination", 0.4f, true});
  });
  hear<PlayerRevivedEvent>([this](auto& event) {
    if (event.localPlayerRevived) tell({translated("ID_Revived"), "told-revival"});
  });
  hear<TeammateDieEvent>([this](auto& event) {
    tell({translated(event.canRevive ? "ID_Teammate_knocked" : "ID_Teammate_die"), ""});
  });
  hear<PlayerAssistedByLocalEvent>([this](auto& event) {
    tell({translated("ID_You_Assist_X", event.deadOneName), "told-assist"});
  });
}

void KillInfoWidget::onDisabled() {
  GUIWidget::onDisabled();
  m_Waiting.clear();
  m_Shown.kill();  // or two banners would run at once when the widget comes back
  m_Next.kill();
}

void KillInfoWidget::tell(Banner banner) {
  m_Waiting.push_back(std::move(banner));
  // While m_Next runs, the present banner has had less than STAYS_AT_LEAST, and the new one waits
  // for the timer. Banners told at 0, 0.1 and 0.2 seconds start at about 0, 0.8 and 1.6.
  if (!m_Next.isActive()) showNext();
}

void KillInfoWidget::showNext() {
  // With nothing waiting, the present banner isn't touched and plays on to its own exit at
  // LEAVES_AT.
  if (m_Waiting.empty()) return;
  const Banner banner = std::move(m_Waiting.front());
  m_Waiting.pop_front();
  // The old sequence has to end before hide(), or its remaining steps would go on moving and
  // fading the parts that the new banner uses.
  m_Shown.kill();
  hide();  // what the last banner left on the screen
  m_Text->setText(banner.text);
  m_Text->setAlpha(1);
  // The exit of an earlier banner has moved the text up to 200.
  m_Text->object().rect()->setAnchoredPosition({});
  if (!banner.icon.empty()) m_Icon->setSprite(banner.icon);
  m_Shown = Sequence(this);
  Object& flash = m_Background->object();
  m_Background->setAlpha(0);
  flash.setLocalScale(Vector3::one() * 0.8f);
  // The flash swells and brightens for 0.06 seconds, then shrinks and fades for 0.2, so it is over
  // after 0.26.
  m_Shown.insert(0, fadeTo(*m_Background, banner.flash, 0.06f)).insert(0, scaleTo(flash, 2.1f, 0.06f));
  m_Shown.insert(0.06f, fadeTo(*m_Background, 0, 0.2f)).insert(0.06f, scaleTo(flash, 0.8f, 0.2f));
  addText(m_Shown);
  if (!banner.icon.empty()) addIcon(m_Shown);
  if (banner.hasEyes) addEyes(m_Shown);
  m_Next = delayedCall(this, STAYS_AT_LEAST, [this] { showNext(); });
}

void KillInfoWidget::addText(Sequence& all) {
  Object& text = m_Text->object();
  all.insert(0, scaleTo(text, 1.1f, 0.14f)).insert(0.14f, scaleTo(text, 1, 0.2f));
  // A short dip to -100 comes before the jump up to 200. Text and icon are both gone 0.14 seconds
  // after LEAVES_AT, at 1.44.
  all.insert(LEAVES_AT, anchorYTo(*text.rect(), -100, 0.05f));
  all.insert(LEAVES_AT + 0.05f, anchorYTo(*text.rect(), 200, 0.09f))
      .insert(LEAVES_AT + 0.05f, fadeTo(*m_Text, 0, 0.09f));
}

// The icon shrinks into its place, trembles, and leaves downwards, while the text leaves upwards.
void KillInfoWidget::addIcon(Sequence& all) {
  Rect& rect = *m_Icon->object().rect();
  if (!m_IconRest) m_IconRest = rect.anchoredPosition();  // no banner has moved it yet
  const Vector2 rest = *m_IconRest;
  rect.setAnchoredPosition(rest);
  m_Icon->setAlpha(0);
  m_Icon->object().setLocalScale(Vector3::one() * 4);
  all.insert(0, fadeTo(*m_Icon, 1, 0.02f)).insert(0, scaleTo(m_Icon->object(), 0.3f, 0.13f));
  all.insert(0.13f, scaleTo(m_Icon->object(), 1, 0.09f));
  // The tremble lasts from 0.22 to 0.34 seconds: sideways 20 to the left and back, and meanwhile
  // 10 down, 10 up and back to rest. Both axes have separate steps, which must end at the rest
  // position together.
  all.insert(0.22f, anchorXTo(rect, rest.x - 20, 0.06f)).insert(0.28f, anchorXTo(rect, rest.x, 0.06f));
  all.insert(0.22f, anchorYTo(rect, rest.y - 10, 0.03f)).insert(0.25f, anchorYTo(rect, rest.y + 10, 0.06f));
  all.insert(0.31f, anchorYTo(rect, rest.y, 0.03f));
  all.insert(LEAVES_AT, anchorYTo(rect, rest.y + 100, 0.05f));
  all.insert(LEAVES_AT + 0.05f, anchorYTo(rect, rest.y - 200, 0.09f))
      .insert(LEAVES_AT + 0.05f, fadeTo(*m_Icon, 0, 0.09f));
}

// The skull's eyes turn in their holes, and vanish.
void KillInfoWidget::addEyes(Sequence& all) {
  // Each further eye starts 0.02 seconds after the one before it: 0.19, 0.21 and so on.
  float at = 0.19f;
  for (auto& eye : m_Eyes) {
    Object& object = eye->object();
    eye->setAlpha(0);
    object.setLocalScale(Vector3::one() * 3.5f);
    // turnBy is relative, so without this reset each elimination would start from the angle at
    // which the last one ended.
    object.setLocalRotation({});
    all.insert(at, fadeTo(*eye, 1, 0.04f)).insert(at, scaleTo(object, 0.6f, 0.11f));
    all.insert(at + 0.11f, scaleTo(object, 1, 0.06f))
        .insert(0.3f, turnBy(object, {0, 0, -120}, 0.95f).ease(Ease::Linear));
    // The turn ends at 0.3 + 0.95 = 1.25 seconds. The eyes shrink away just after it, from 1.28 to
    // 1.38, before the icon has faded.
    all.insert(1.28f, scaleTo(object, 0, 0.1f));
    at += 0.02f;
  }
}

}  // namespace QV::Gui
