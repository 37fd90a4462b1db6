#include "framework/device/SoundEntry.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/GearEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/widgets/TimeToRead.h"
#include "game/heroes/GearTexts.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// A skill that a piece of gear has from a certain quality on.
class WASkillGui : public GUIElement {
 public:
  void show(const Meta::WeaponAttachmentsManager::PieceSkill& skill, int quality) {
    const bool isLocked = quality < skill.quality;
    m_State->setSprite(isLocked ? "lock" : "check");
    m_State->setColor(*paletteColor(isLocked ? "dim" : "good"));
    const auto& from = DataPresets::preset<DataPresets::GearQualityPreset>(std::to_string(skill.quality));
    m_Quality->setColor(from.color.withAlpha(isLocked ? 0.5f : 1));
    m_What->setText(gearSkillText(*m_Localization, skill) + (isLocked ? " · " + translated(from.locId) : ""));
    m_What->setAlpha(isLocked ? 0.5f : 1);
  }
  FIELDS(m_State, m_Quality, m_What)

 private:
  Ref<Image> m_State, m_Quality;
  Ref<Label> m_What;
};
COMPONENT(WASkillGui)

// A piece of gear: what it gives to a hero, and buttons to equip it. Once the hero wears it, the piece's slot can be
// upgraded here.
class GearEquipDialog : public GUIDialog {
 public:
  NEEDS(m_Gear, m_LegendsManager, m_PlayerManager)
  void ShowFor(const OpenGear& wanted) {
    m_Hero = wanted.hero;
    m_Piece = wanted.piece;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Slot = m_Gear->GetAttachmentSlot(m_Piece.id);
    const AttachmentSlotRaw& slot = m_Gear->GetSlot(m_Slot);
    const AttachmentRaw* worn = slot.GetEquippedAttachment(m_Hero->definitionName());
    const bool isWorn = worn && *worn == m_Piece;
    const int used = m_Gear->GetUsedLevel(slot.level, m_Hero->levelClampedGui(), m_Piece.quality);
    m_Title->setText(translated("ID_GearItem_" + m_Piece.id));
    m_Record->showPiece(m_Piece);
    m_Kind->setText(used < slot.level
                        ? translated("ID_XLevelYFromZ", Meta::gearName(*m_Localization, m_Piece), used, slot.level)
                        : translated("ID_XLevelY", Meta::gearName(*m_Localization, m_Piece), slot.level));
    m_Limited->object().setActive(used < slot.level);
    m_Limited->setText(limitsOf(slot.level));
    const auto stats = gearStats(*m_Hero, *m_Gear, m_Piece, used);
    m_Stats->show(int(stats.size()), [&](int i, Object& line) {
      const auto& [icon, text, color, points] = stats[size_t(i)];
      line.get<HeroUpgradeStatGui>()->show(icon, color, translated(text),
                                           translated("ID_SymbolPlusX", NumberFormatting::Format(points)));
    });
    const auto skills = m_Gear->GetSkillsForGear(m_Piece.id, m_Hero->ability());
    m_Skills->show(int(skills.size()),
                   [&](int i, Object& line) { line.get<WASkillGui>()->show(skills[size_t(i)], m_Piece.quality); });
    m_ToEquip->setActive(!isWorn);
    m_Equip->setText(translated("ID_EquipToNlX", m_Hero->name()));
    showUpgrade(isWorn ? m_Gear->GetSlotConfigRow(slot.level + 1) : nullptr);
  }
  void ConnectEvents() override {
    refreshOn<Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp,
              Events::BlueprintBalanceChanged>();
  }

  void equip(bool all) {
    if (!m_Gear->EquipAttachment(m_Hero->definitionName(), m_Piece, all)) return;
    m_TimeToRead.begin();  // for a moment, upgrade() ignores presses: its button has just appeared under the finger
    PlaySound(SoundEntryBase::named("GearEquipped"));
  }
  void upgrade() {
    if (m_TimeToRead.isOver()) (void)upgradeAsync();
  }
  FIELDS(m_Title, m_Record, m_Kind, m_Limited, m_Stats, m_Skills, m_ToEquip, m_Equip, m_ToUpgrade, m_TooHigh, m_Next,
         m_Blueprints, m_Upgrade)

 private:
  // Why the piece doesn't use all levels of its slot: the hero's level, or the piece's quality, may allow fewer.
  std::string limitsOf(int level) const {
    constexpr int BEST = int(GEAR_QUALITIES) - 1;
    const int ofHero = m_Gear->GetUsedLevel(level, m_Hero->levelClampedGui(), BEST);
    const int ofPiece = m_Gear->GetLevelLimit(m_Piece.quality);
    std::string limits = ofHero < level ? translated("ID_GearHeroAllowsX", ofHero) : "";
    if (ofHero < level && ofPiece < level) limits += " · ";
    return ofPiece < level ? limits + translated("ID_GearQualityAllowsX", ofPiece) : limits;
  }
  // A number, in red if it tells what the player lacks.
  static std::string amount(int number, bool isEnough) {
    const std::string text = NumberFormatting::Format(number);
    return isEnough ? text : Graphic::ColorPreset::ColorText(text, Graphic::ColorPreset::get().lightRed);
  }
  void showUpgrade(const waSlotLevelsRow* next) {
    m_ToUpgrade->setActive(next);
    if (!next) return;
    const bool isFree = m_Gear->isNextLevelFree();
    const int has = m_Gear->GetSlot(m_Slot).blueprints, missing = isFree ? 0 : std::max(next->Blueprints - has, 0);
    const auto& kind = DataPresets::preset<DataPresets::GearTypePreset>(m_Slot);
    const std::string icon = "<icon=" + kind.iconName + "> ";
    m_TooHigh->setText(limitsOf(next->Level));
    m_Next->setText(icon + translated("ID_XLevelY", translated(kind.locId), next->Level));
    m_Blueprints->object().setActive(!isFree);
    m_Blueprints->setText("<icon=blueprint>" + icon + amount(has, missing == 0) + " / " +
                          NumberFormatting::Format(next->Blueprints));
    using Meta::Wallet;
    const bool hasBucks = m_PlayerManager->data.wallet.CanPay(next->Bucks, Wallet::Currency::Bucks);
    m_Upgrade->setText(translated("ID_Upgrade") +
                       (isFree ? " · " + translated("ID_Free") : " <icon=Bucks> " + amount(next->Bucks, hasBucks)));
    const bool canPay = isFree || (missing == 0 && hasBucks);
    m_Upgrade->get<Image>()->setColor(*paletteColor(canPay ? "good" : "raised"));
    m_Upgrade->setColor(*paletteColor(canPay ? "ink" : "white"));
  }
  Task<> upgradeAsync() {
    constexpr float NEXT = 0.18f;  // seconds from one line's flash to the next one's
    auto wait = Wait();
    const bool isRaised = co_await m_Gear->UpgradeSlot(m_Slot);
    if (!isRaised) co_return;
    m_TimeToRead.begin();
    PlaySound(SoundEntryBase::named("GearUpgraded"));
    for (int i = 0; i < int(m_Stats->object().children().size()); i++)
      if (m_Stats->tile(i).isActive()) m_Stats->tile(i).get<HeroUpgradeStatGui>()->Animate(NEXT * float(i));
  }

  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::PlayerLegend> m_Hero;
  AttachmentRaw m_Piece;
  WeaponAttachmentSlot m_Slot{};
  TimeToRead m_TimeToRead;
  Ref<WAItemRecordGui> m_Record;
  Ref<Label> m_Title, m_Kind, m_Limited, m_Equip, m_TooHigh, m_Next, m_Blueprints, m_Upgrade;
  Ref<Tiles> m_Stats, m_Skills;
  Ref<Object> m_ToEquip, m_ToUpgrade;
};
COMPONENT(GearEquipDialog)
OPERATION(GearEquipDialog, equip)
OPERATION(GearEquipDialog, upgrade)
OPENED_BY(GearEquipDialog, OpenGear)

}  // namespace QV::Gui
