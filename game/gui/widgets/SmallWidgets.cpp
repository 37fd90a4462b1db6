// Small parts that many windows use, each set up by its template alone.
#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Random.h"
#include "engine/interface/Image.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"

namespace QV::Gui {

// Tells the player to claim a reward, in as many words as there is room for. To add it, write in a .template file:
// `Sign tag "" ClaimSignGui`
class ClaimSignGui : public GUIElement {
 public:
  void Initialize() override {
    constexpr float WIDE = 220;
    const char* whole = m_RewardsPlural ? "ID_ClaimRewards" : "ID_ClaimReward";
    get<Label>()->setText(translated(object().rect()->size().x < WIDE ? "ID_Claim" : whole));
  }
  FIELDS(m_RewardsPlural)

 private:
  bool m_RewardsPlural = false;
};
COMPONENT(ClaimSignGui)

// Shows hints about the game while something loads, one after the other.
class LoadingHint : public GUIElement {
 public:
  void onEnabled() override {
    m_SelectedHint = 0;
    get<Label>()->setAlpha(1);  // the last loading may have ended while the text faded
    GUIElement::onEnabled();
    start(change());
  }
  void onDisabled() override {
    m_Fade.complete();
    GUIElement::onDisabled();
  }
  void Initialize() override {
    if (m_SelectedHint == 0) pick();
    // At the first start the player's language is still on its way: no hint is better than one that he can't read.
    const bool isTranslated = Content::find(localization()->currentLanguage().textFile, ".txt").has_value();
    get<Label>()->setText(isTranslated ? translated("ID_LoadingHint" + std::to_string(m_SelectedHint)) : "");
  }
  void ConnectEvents() override { refreshOn<Corvane::Core::LanguageChangedEvent>(); }  // the language may come later

 private:
  static constexpr int TOTAL_HINTS = 28;  // ID_LoadingHint1 and so on
  void pick() {                           // never the same hint twice in a row
    const int others = m_SelectedHint == 0 ? TOTAL_HINTS : TOTAL_HINTS - 1;
    const int hint = Random::between(1, others + 1);
    m_SelectedHint = m_SelectedHint != 0 && hint >= m_SelectedHint ? hint + 1 : hint;
  }
  Routine change() {
    // Seconds: a hint stays A_LETTER for each letter, but at least LEAST; it fades out and in within FADE.
    constexpr float A_LETTER = 0.078f, LEAST = 3, FADE = 0.2f;
    auto& label = *get<Label>();
    while (true) {
      co_await unscaledSeconds(std::max(LEAST, A_LETTER * float(label.characterCount())));
      m_Fade = fadeTo(label, 0, FADE).unscaled();
      co_await unscaledSeconds(FADE);
      pick();
      Initialize();
      m_Fade = fadeTo(label, 1, FADE).unscaled();
    }
  }
  int m_SelectedHint = 0;
  Tween m_Fade;
};
COMPONENT(LoadingHint)

// Explains the window that it stands in. It draws attention until the player has read it once:
//
//   Info info-button localizationKey=ID_InfoBoosterDeck indicator=HintBoosterDeck
class InfoBoxGui : public GUIElement {
 public:
  NEEDS(m_Elements, m_PlayerManager)
  void Initialize() override { m_Pulse->setActive(isNew()); }
  void tell() {
    if (isNew()) m_PlayerManager->data.completeTutorial(m_Indicator);
    m_Pulse->setActive(false);
    m_Elements->ShowTooltip(object(), translated(m_LocalizationKey), {.isAnswer = true});
  }
  FIELDS(m_LocalizationKey, m_Indicator, m_Pulse)

 private:
  bool isNew() const {
    return m_Indicator != Meta::TutorialId::Null && !m_PlayerManager->data.IsTutorialCompleted(m_Indicator);
  }
  std::string m_LocalizationKey;
  Meta::TutorialId m_Indicator = Meta::TutorialId::Null;  // none: it never draws attention
  Ref<Object> m_Pulse;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Meta::PlayerManager> m_PlayerManager;
};
COMPONENT(InfoBoxGui)
OPERATION(InfoBoxGui, tell)

// Gives a picture or text the colour of a place in the player's party.
class PartyIndexToColorComponent : public Component {
 public:
  void onFilled() override {
    get<engine::Graphic>()->setColor(QV::Graphic::ColorPreset::get().GetInPartyColor(m_TeamIndex).withAlpha(m_Alpha));
  }
  FIELDS(m_TeamIndex, m_Alpha)

 private:
  int m_TeamIndex = 0;
  float m_Alpha = 1;
};
COMPONENT(PartyIndexToColorComponent)

// A background whose colours blend from the top down. To add it, write in a .template file:
// `Sky GradientSetterGui colors=[#171a55 #ff9a63]`
class GradientSetterGui : public engine::Graphic {
 public:
  void Initialize(std::vector<Color> colors) {
    m_Colors = std::move(colors);
    redraw();
  }
  FIELDS(m_Colors)

 private:
  void draw(Drawing& drawing, const Plane& plane) override {
    const Area whole = area();
    const float step = whole.size().y / std::max(1.f, float(m_Colors.size()) - 1);
    for (size_t i = 0; i + 1 < m_Colors.size(); i++) {
      const float top = whole.max.y - step * float(i);
      drawing.shape(plane, {{whole.min.x, top - step}, {whole.max.x, top}},
                    {.top = m_Colors[i] * m_Color, .bottom = m_Colors[i + 1] * m_Color});
    }
  }
  std::vector<Color> m_Colors;
};
COMPONENT(GradientSetterGui)

}  // namespace QV::Gui
