// How others see the player: his name, picture, title and flag. A press on one of the pictures, titles or flags chooses
// it.
#include "framework/presets/ColorPreset.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/OpenProfile.h"
#include "game/gui/widgets/NameChangeCoreGui.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/looks/PlayerCustomizationInventory.h"

namespace QV::Gui {
using Inventory = Meta::PlayerCustomizationInventory;

// The player as others see him now.
class ProfileCardGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager, m_Inventory)
  void Initialize() override {
    m_Icon->showOwn();
    m_Name->setText(m_PlayerManager->data.playerName());
    m_Title->Initialize(m_Inventory->GetSelectedTitle());
    m_Flag->Initialize(m_Inventory->GetSelectedFlag());
  }
  void ConnectEvents() override {
    refreshOn<Events::PlayerIcoChanged, Events::PlayerTitleChanged, Events::PlayerFlagChanged>();
    hear(m_PlayerManager->data.NameChanged, [this](auto&) { Initialize(); });
  }
  FIELDS(m_Icon, m_Name, m_Title, m_Flag)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Inventory> m_Inventory;
  Ref<PlayerIconGui> m_Icon;
  Ref<Label> m_Name;
  Ref<PlayerTitleGui> m_Title;
  Ref<FlagGui> m_Flag;
};
COMPONENT(ProfileCardGui)

class EditProfileDialog : public GUIDialog {
 public:
  NEEDS(m_ServerModule)
  void ShowFor(const Events::OpenProfileEditor& wanted) {
    if (wanted.tab) get<GUITabs>()->OpenTab(int(*wanted.tab));
    ShowDialog();
  }
  // When the dialog closes, the changes are sent at once, not with the next request.
  void DisconnectEvents() override {
    if (!m_ServerModule->isProcessing()) (void)m_ServerModule->requestBuffer.SentCurrentBufferAsync();
  }

 private:
  Ref<ServerModule> m_ServerModule;
};
COMPONENT(EditProfileDialog)
OPENED_BY(EditProfileDialog, Events::OpenProfileEditor)

class EditProfileNameTab : public GUITab {
 public:
  NEEDS(m_PlayerManager)
  void FirstInitialize() override {
    m_NameChangeCoreGui->Continue.add(this, [this] { m_NameChangeCoreGui->Initialize(); });
  }
  void ConnectEvents() override { m_PlayerManager->data.completeTutorial(Meta::TutorialId::ChangeNameOpened); }
  FIELDS(m_NameChangeCoreGui)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<NameChangeCoreGui> m_NameChangeCoreGui;
};
COMPONENT(EditProfileNameTab)

// A picture, title or flag. The player has some of each kind, and wears one.
struct ProfileItem {
  int id;
  bool isOwned, isChosen;
};
class EditProfileRecordGui : public Component {
 public:
  void show(const ProfileItem& item) {
    id = item.id;
    showLook(item);
    get<Button>()->setInteractable(item.isOwned);
    m_Lock->setActive(!item.isOwned);
    m_Chosen->setActive(item.isChosen);
  }
  int id = 0;
  FIELDS(m_Lock, m_Chosen)

 private:
  virtual void showLook(const ProfileItem& item) = 0;
  Ref<Object> m_Lock, m_Chosen;
};
COMPONENT(EditProfileRecordGui)

class EditProfileIconRecordGui : public EditProfileRecordGui {
 public:
  FIELDS(m_PlayerIconGui)

 private:
  void showLook(const ProfileItem& item) override { m_PlayerIconGui->Initialize(item.id); }
  Ref<PlayerIconGui> m_PlayerIconGui;
};
COMPONENT(EditProfileIconRecordGui)

class EditProfileFlagRecordGui : public EditProfileRecordGui {
 public:
  FIELDS(m_FlagGui)

 private:
  void showLook(const ProfileItem& item) override { m_FlagGui->Initialize(item.id); }
  Ref<FlagGui> m_FlagGui;
};
COMPONENT(EditProfileFlagRecordGui)

// Titles that the player hasn't won yet stay a secret.
class EditProfileTitleRecordGui : public EditProfileRecordGui {
 public:
  NEEDS(m_Localization, m_Inventory)
  FIELDS(m_Text)

 private:
  void showLook(const ProfileItem& item) override {
    const char* none = "ID_NoTitle";
    m_Text->setText(!item.isOwned ? "?"
                                  : m_Localization->Localize(
                                        item.id == Inventory::NULL_TITLE_ID ? none : Inventory::GetTitleText(item.id)));
    m_Text->setColor(
        item.isOwned ? m_Inventory->GetTitleColor(item.id).value_or(QV::Graphic::ColorPreset::get().playerTitleDefault)
                     : *paletteColor("dim"));
  }
  Ref<LocalizationModule> m_Localization;
  Ref<Inventory> m_Inventory;
  Ref<Label> m_Text;
};
COMPONENT(EditProfileTitleRecordGui)

class EditProfileTab : public GUITab {
 public:
  NEEDS(m_Inventory)
  void Initialize() override { m_Grid->show<EditProfileRecordGui>(items()); }
  void choose(Ref<EditProfileRecordGui> record) {
    select(record->id);
    Initialize();
  }
  FIELDS(m_Grid)

 protected:
  virtual std::vector<ProfileItem> items() const = 0;
  virtual void select(int id) = 0;
  Ref<Inventory> m_Inventory;

 private:
  Ref<RowList> m_Grid;
};
COMPONENT(EditProfileTab)
OPERATION(EditProfileTab, choose)

class EditProfileIconTab : public EditProfileTab {
  std::vector<ProfileItem> items() const override {
    std::vector<ProfileItem> items;
    for (int id : m_Inventory->GetAllIcons())
      items.push_back({id, m_Inventory->OwnsIcon(id), id == m_Inventory->GetSelectedIco()});
    return items;
  }
  void select(int id) override { m_Inventory->SelectIco(id); }
};
COMPONENT(EditProfileIconTab)

class EditProfileTitleTab : public EditProfileTab {
 public:
  void Initialize() override {
    EditProfileTab::Initialize();
    m_TooltipNote->setActive(!m_Inventory->ownsAllTitles());
  }
  FIELDS(m_TooltipNote)

 private:
  Ref<Object> m_TooltipNote;
  std::vector<ProfileItem> items() const override {
    std::vector<ProfileItem> items;
    for (int id : m_Inventory->GetAllTitles(*m_Localization))
      items.push_back({id, m_Inventory->OwnsTitle(id), id == m_Inventory->GetSelectedTitle()});
    return items;
  }
  void select(int id) override { m_Inventory->SelectTitle(id); }
};
COMPONENT(EditProfileTitleTab)

class EditProfileFlagTab : public EditProfileTab {
  std::vector<ProfileItem> items() const override {
    std::vector<ProfileItem> items;
    for (int id : m_Inventory->GetAllFlagIds()) items.push_back({id, true, id == m_Inventory->GetSelectedFlag()});
    return items;
  }
  void select(int id) override { m_Inventory->SelectFlag(id); }
};
COMPONENT(EditProfileFlagTab)

}  // namespace QV::Gui
