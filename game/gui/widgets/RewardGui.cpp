#include "game/gui/widgets/RewardGui.h"

#include <sstream>

#include "engine/world/MeshImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

COMPONENT(RewardGui)

// Breaks a title into lines, so that it can be as large as possible: three lines of eight letters fill its place.
static std::string inShortLines(const std::string& title) {
  constexpr size_t LETTERS = 8;
  std::istringstream words(title);
  std::string lines, line;
  for (std::string word; words >> word;) {
    const bool fits = !line.empty() && line.size() + 1 + word.size() <= LETTERS;
    if (!lines.empty()) lines += fits ? ' ' : '\n';
    lines += word;
    line = fits ? line + ' ' + word : word;
  }
  return lines;
}

void RewardGui::show(const Server::RewardDataRaw& reward) {
  if (m_LegendsManager) m_Look = RewardLook::of(reward, *m_LegendsManager);
  Initialize();
}
void RewardGui::show(const RewardLook& look) {
  m_Look = look;
  Initialize();
}

void RewardGui::Initialize() {
  m_Core->object().setActive(m_Look.has_value());
  if (!m_Look) return;
  constexpr Color SHADE{0.1f, 0.13f, 0.24f, 1};
  const bool isDuplicate = m_Look->isDuplicate();
  m_Light->setShadowColor(m_Look->color.withAlpha(isDuplicate ? 0.2f : 0.55f));
  for (auto& ground : m_Grounds) {
    ground->object().setActive(ground->object().name() == m_Look->ground);
    ground->setColor(m_Look->color);
  }
  m_Frame->setActive(m_Look->isFramed);
  m_Fan->setActive(m_Look->isUnknown && m_Look->ground == "Card");
  for (auto* card : m_Fan->all<Image>()) card->setColor(m_Look->color);
  m_Owned->setActive(m_Look->isOwned);
  RaritiesGui::ShowMarks(m_Marks, m_Look->rarity);
  const bool isModel = !m_Look->mesh.empty(), isPicture = !isModel && !m_Look->sprite.empty();
  MeshImage& model = m_Look->ground == "Card" ? *m_CardFace : m_Look->ground == "Icon" ? *m_IconFace : *m_Model;
  for (auto& each : {m_CardFace, m_IconFace, m_Model}) each->object().setActive(isModel && each.get() == &model);
  if (m_Detail > 1) {  // so large that one sees where a hero's shoulders are cut off: his picture is wider
    constexpr Vector2 HERO{300, 216}, OTHER{216, 216};
    m_Model->object().rect()->setSize(m_Look->hero ? HERO : OTHER);
  }
  if (isModel) model.setMesh(m_Look->mesh);
  model.setColor(m_Look->isUnknown ? SHADE : Color());
  m_Picture->object().setActive(isPicture);
  if (isPicture || !m_Look->word.empty()) m_Picture->setSprite(isPicture ? m_Look->sprite : "tag-text-outline");
  m_Picture->setColor(m_Look->tint);
  m_Word->setText(inShortLines(m_Look->word));
  m_Word->setColor(m_Look->tint);
  m_Sign->object().setActive(!m_Look->sign.empty());
  if (!m_Look->sign.empty()) m_Sign->setSprite(m_Look->sign);
  m_Core->setAlpha(isDuplicate ? 0.55f : 1);
  onResized();
}

// Scales m_Core to fit the object. Where m_Word would be too small to read, m_Picture replaces it with a symbol.
void RewardGui::onResized() {
  const Vector2 size = object().rect()->size(), drawn = m_Core->object().rect()->size();
  const float scale = std::min(size.x / drawn.x, size.y / drawn.y);
  m_Core->object().setLocalScale(Vector3::one() * scale);
  constexpr float READABLE = 0.82f;  // the tag m_Owned isn't drawn at a smaller scale than this, unless isTooSmall
  const bool isTooSmall = scale < 0.5f;
  m_Owned->setLocalScale(Vector3::one() * (isTooSmall ? 1 : std::max(1.f, READABLE / scale)));
  m_Word->object().setActive(!isTooSmall);
  if (!m_Word->text().empty()) m_Picture->object().setActive(isTooSmall);
  for (auto& model : {m_CardFace, m_IconFace, m_Model}) model->setDetail(scale * m_Detail);
}

}  // namespace QV::Gui
