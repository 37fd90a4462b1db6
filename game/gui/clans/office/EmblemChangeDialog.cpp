/*
 * Lets the player choose a clan's emblem and flag on two tabs that share one look, held by the
 * dialog. The tabs read it through look and write it through choose. The emblem tab keeps a draft
 * of its own until save, while a flag is passed on at once. Nothing reaches the caller until the
 * dialog closes: then DisconnectEvents compares the look with the former one and calls the
 * caller's function if they differ.
 */
#include "game/gui/clans/office/EmblemChangeDialog.h"

#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/looks/PlayerCustomizationInventory.h"

namespace QV::Gui::Clan {

COMPONENT(EmblemChangeDialog)

void EmblemChangeDialog::ShowFor(int tab, const ClanLook& look, Chosen chosen) {
  show(tab, look, false, std::move(chosen));
}
void EmblemChangeDialog::ShowSpecialFlagFilterVariant(int flag, Chosen chosen) {
  show(FLAG_TAB, {.flag = flag}, true, std::move(chosen));
}
void EmblemChangeDialog::show(int tab, const ClanLook& look, bool isFilter, Chosen chosen) {
  // Both start out the same, so closing without a choice reports nothing.
  m_Look = m_Former = look;
  m_IsFilter = isFilter;
  m_Chosen = std::move(chosen);
  // The look and the mode are set before this, because the tabs read them from the dialog when
  // they are drawn.
  get<GUITabs>()->OpenTab(tab);
  ShowDialog();
}

void EmblemChangeDialog::Initialize() {
  m_Title->setText(translated(get<GUITabs>()->currentIndex() == EMBLEM_TAB ? "ID_ClanEmblem" : "ID_ClanFlag"));
  // A search needs a flag alone, so the way to the emblem tab is hidden.
  m_TabButtons->setActive(!m_IsFilter);
}

void EmblemChangeDialog::DisconnectEvents() {
  // The function is taken out before it is called. It therefore runs at most once for an opening,
  // and if it opens this dialog again, the new function isn't lost.
  const Chosen chosen = std::exchange(m_Chosen, nullptr);
  // The looks are compared, not the clicks: choosing flag 5 and then going back to the former flag
  // 2 counts as no change.
  if (chosen && m_Look != m_Former) chosen(m_Look);
}

// ---- The emblem

// A frame or an icon for the emblem. If the clan hasn't unlocked it yet, the box names the level that does.
class ClanEmblemChangeBox : public GUIElement {
 public:
  NEEDS(m_Elements)
  struct Part {
    ClanEmblemIconPart part;
    int id;
    Meta::ClanManager::EmblemLock lock;
    bool isChosen;
  };
  void show(const Part& part) {
    m_Id = part.id;
    m_Unlocking = part.lock;
    const bool isFrame = part.part == ClanEmblemIconPart::Frame;
    get<Image>()->setColor(*paletteColor(isLocked() ? "night" : "raised"));
    m_Image->setSprite(ClansGui::GetEmblemSprite(part.part, part.id));
    // An icon fills only the middle of its picture, so it is enlarged.
    m_Image->object().setLocalScale(Vector3::one() * (isFrame ? 1 : 1.7f));
    // What is locked is smaller, so that it stands above the lock.
    const Vector2 corner = isLocked() ? Vector2{25, 42} : Vector2{8, 8};
    // A locked picture keeps 42 free below it for the lock, instead of 8. The gap at the top is 8
    // either way.
    m_Image->object().rect()->setOffsets(corner, {-corner.x, -8});
    m_Lock->setActive(isLocked());
    // The number is left empty for a part that no level unlocks, as INT_MAX would be shown
    // otherwise.
    m_Level->setText(isLocked() && isEverUnlocked() ? NumberFormatting::Format(m_Unlocking.lockLevel) : "");
    m_Chosen->setActive(part.isChosen);
  }
  int id() const { return m_Id; }
  bool isLocked() const { return !m_Unlocking.isUnlocked; }
  void tellLevel() {
    m_Elements->ShowTooltip(
        object(), isEverUnlocked() ? translated("ID_ClanLevelX", m_Unlocking.lockLevel) : translated("ID_Locked"));
  }
  FIELDS(m_Image, m_Lock, m_Level, m_Chosen)

 private:
  // A lockLevel of INT_MAX stands for a part that no level unlocks; tellLevel then says just that
  // it is locked.
  bool isEverUnlocked() const { return m_Unlocking.lockLevel != INT_MAX; }
  int m_Id = 0;
  Meta::ClanManager::EmblemLock m_Unlocking{};
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Image> m_Image;
  Ref<Object> m_Lock, m_Chosen;
  Ref<Label> m_Level;
};
COMPONENT(ClanEmblemChangeBox)

class EmblemChangeEmblemTab : public GUITab {
 public:
  NEEDS(m_ClanManager)
  void ConnectEvents() override {
    // The draft starts from the dialog's look, so a choice that wasn't saved is dropped when the
    // tab is opened again.
    m_Look = dialog().look();
    Initialize();
  }
  void Initialize() override {
    m_Preview->Initialize(m_Look.frame, m_Look.icon);
    showParts(*m_Frames, ClanEmblemIconPart::Frame, m_Look.frame);
    showParts(*m_Icons, ClanEmblemIconPart::Icon, m_Look.icon);
    // The draft is compared with the dialog's look and not with the clan's. Right after save they
    // are equal, and m_Saved takes the place of m_Save.
    const bool isNew = m_Look.frame != dialog().look().frame || m_Look.icon != dialog().look().icon;
    m_Save->setActive(isNew);
    m_Saved->setActive(!isNew);
  }
  void chooseFrame(Ref<ClanEmblemChangeBox> box) {
    // A locked part leaves the draft as it is and just tells what unlocks it.
    if (box->isLocked()) return box->tellLevel();
    m_Look.frame = box->id();
    Initialize();
  }
  void chooseIcon(Ref<ClanEmblemChangeBox> box) {
    if (box->isLocked()) return box->tellLevel();
    m_Look.icon = box->id();
    Initialize();
  }
  void save() {
    // The dialog's look is the base, and the frame and the icon alone are replaced. The draft's
    // flag may be out of date if another one was chosen on the flag tab since, and saving it would
    // undo that choice.
    ClanLook look = dialog().look();
    look.frame = m_Look.frame;
    look.icon = m_Look.icon;
    dialog().choose(look);
    Initialize();
  }
  FIELDS(m_Preview, m_Frames, m_Icons, m_Save, m_Saved)

 private:
  EmblemChangeDialog& dialog() const { return *object().above<EmblemChangeDialog>(); }
  // Parts that the clan has already unlocked stand first, then the others, by the level that unlocks them.
  void showParts(Tiles& tiles, ClanEmblemIconPart part, int chosen) {
    std::vector<ClanEmblemChangeBox::Part> parts;
    const auto& rows =
        part == ClanEmblemIconPart::Frame ? m_ClanManager->emblemBG().rows : m_ClanManager->emblemIco().rows;
    for (const EmblemPartRow& row : rows)
      parts.push_back({part, row.ID, m_ClanManager->IsEmblemUnlocked(part, row.ID), row.ID == chosen});
    // False sorts before true, so unlocked parts come first, and the level decides within both
    // groups. A part unlocked at level 9 stands before one locked until 5, and a part with INT_MAX
    // comes last. Parts with equal keys keep the order of the table.
    std::ranges::stable_sort(parts, std::less(),
                             [](const auto& each) { return std::pair(!each.lock.isUnlocked, each.lock.lockLevel); });
    tiles.show<ClanEmblemChangeBox>(parts);
  }

  Ref<Meta::ClanManager> m_ClanManager;
  ClanLook m_Look;  // the player's choice, which isn't saved yet
  Ref<ClanEmblemGui> m_Preview;
  Ref<Tiles> m_Frames, m_Icons;
  Ref<Object> m_Save, m_Saved;
};
COMPONENT(EmblemChangeEmblemTab)
OPERATION(EmblemChangeEmblemTab, chooseFrame)
OPERATION(EmblemChangeEmblemTab, chooseIcon)
OPERATION(EmblemChangeEmblemTab, save)

// ---- The flag

class EditClanFlagRecordGui : public GUIElement {
 public:
  void show(const std::pair<int, bool>& flag) {
    const auto& [id, isChosen] = flag;
    m_Id = id;
    m_Flag->Initialize(id);
    m_Any->setActive(id == ClanLook::ANY_FLAG);
    m_Chosen->setActive(isChosen);
  }
  int id() const { return m_Id; }
  FIELDS(m_Flag, m_Any, m_Chosen)

 private:
  int m_Id = 0;
  Ref<FlagGui> m_Flag;
  Ref<Object> m_Any, m_Chosen;
};
COMPONENT(EditClanFlagRecordGui)

class EmblemChangeFlagTab : public GUITab {
 public:
  NEEDS(m_Inventory)
  void Initialize() override {
    std::vector<std::pair<int, bool>> flags;
    // In a search, ANY_FLAG stands first, above the real flags.
    if (dialog().isSpecialFlagFilerVariant()) flags.emplace_back(ClanLook::ANY_FLAG, false);
    for (int id : m_Inventory->GetAllFlagIds()) flags.emplace_back(id, false);
    // The mark is set after the list is complete, so that ANY_FLAG can be marked like the others.
    for (auto& [id, isChosen] : flags) isChosen = id == dialog().look().flag;
    m_Flags->show<EditClanFlagRecordGui>(flags);
  }
  void choose(Ref<EditClanFlagRecordGui> record) {
    // Frame and icon are taken over from the dialog, so an emblem saved on the other tab is kept.
    ClanLook look = dialog().look();
    look.flag = record->id();
    dialog().choose(look);
    Initialize();
  }
  FIELDS(m_Flags)

 private:
  // The tab has to stand inside an EmblemChangeDialog, as the result is used without a test.
  EmblemChangeDialog& dialog() const { return *object().above<EmblemChangeDialog>(); }
  Ref<Meta::PlayerCustomizationInventory> m_Inventory;
  Ref<RowList> m_Flags;
};
COMPONENT(EmblemChangeFlagTab)
OPERATION(EmblemChangeFlagTab, choose)

}  // namespace QV::Gui::Clan
