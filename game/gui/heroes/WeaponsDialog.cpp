#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "framework/presets/ColorPreset.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

struct WeaponStat {
  const char* text;
  float value, used, most;  // of this weapon, of the one that he holds, of the best one that he can have
};

class WeaponStatGui : public GUIElement {
 public:
  void show(const WeaponStat& stat) {
    constexpr float SAME = 0.001f;
    const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
    const float gain = stat.value - stat.used;
    const Color color = gain > SAME ? colors.lightGreen : gain < -SAME ? colors.softRed : colors.azure;
    m_What->setText(Text(stat.text));
    m_Track->setAmount(stat.most > 0 ? stat.value / stat.most : 0);
    m_Value->setText(TextOf(stat.value));
    m_Value->setColor(color);
    m_Better->object().setActive(std::abs(gain) > SAME);
    m_Better->setSprite(gain > 0 ? "arrow-up-bold" : "arrow-down-bold");
    m_Better->setColor(gain > 0 ? colors.lightGreen : colors.orange);
  }
  FIELDS(m_What, m_Track, m_Value, m_Better)

 private:
  static std::string TextOf(float value) {
    char text[16];
    std::snprintf(text, sizeof text, value < 20 && value != std::floor(value) ? "%.1f" : "%.0f", double(value));
    return text;
  }
  Ref<Label> m_What, m_Value;
  Ref<Bar> m_Track;
  Ref<Image> m_Better;
};
COMPONENT(WeaponStatGui)

class WeaponCardGui : public GUIElement {
 public:
  void show(const Meta::WeaponForGui& weapon, bool isChosen) {
    m_Gun->setMesh(weapon.weapon->skinName);
    m_Gun->setAlpha(weapon.isOwned ? 1 : 0.6f);
    m_Name->setText(Text("ID_Weapon_" + weapon.weapon->skinName));
    m_Held->setActive(weapon.isSelected);
    m_Chosen->setActive(isChosen);
  }
  void press() { chosen(); }
  std::function<void()> chosen;
  FIELDS(m_Gun, m_Name, m_Held, m_Chosen)

 private:
  Ref<MeshImage> m_Gun;
  Ref<Label> m_Name;
  Ref<Object> m_Held, m_Chosen;
};
COMPONENT(WeaponCardGui)
OPERATION(WeaponCardGui, press)

class WeaponsDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ShowFor(const Events::OpenWeapons& wanted) {
    m_Hero = wanted.hero;
    m_Chosen = m_Hero->selectedWeapon();
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_All = m_Hero->GetPossibleWeapons();
    if (!m_LegendsManager->weapons().GetWeaponTierByName(m_Chosen)) m_Chosen = m_Hero->selectedWeapon();
    m_Title->setText(Text("ID_XsLoadout", m_Hero->name()));
    m_Weapons->show(int(m_All.size()), [this](int i, Object& row) {
      const std::string id = m_All[size_t(i)].weapon->skinName;
      row.get<WeaponCardGui>()->show(m_All[size_t(i)], id == m_Chosen);
      row.get<WeaponCardGui>()->chosen = [this, id] { choose(id); };
    });
    fill();
  }
  void ConnectEvents() override { RefreshOn<Events::HeroWeaponsChanged>(); }

  void choose(const std::string& weapon) {
    m_Chosen = weapon;
    m_Weapons->refresh();
    fill();
  }
  void equip() { m_Hero->SelectWeapon(m_Chosen); }
  void buy() { (void)buyAsync(); }
  FIELDS(m_Title, m_Gun, m_Kind, m_Stats, m_Weapons, m_Equip, m_Equipped, m_Buy)

 private:
  Task<> buyAsync() {
    auto wait = Wait();
    const std::string weapon = m_Chosen;
    (void)co_await m_Hero->PurchaseWeaponAsync(weapon);
  }

  void fill() {
    const WeaponConcreteTier* weapon = m_LegendsManager->weapons().GetWeaponTierByName(m_Chosen);
    if (!weapon) return;
    m_Gun->setMesh(weapon->skinName);
    m_Kind->setText(Text("ID_Weapon_" + weapon->skinName) + " · " +
                    Text("ID_WeaponType_" + std::string(nameOf(weapon->type.weaponType))));
    m_Stats->show<WeaponStatGui>(statsOf(*weapon));
    for (const Meta::WeaponForGui& each : m_All) {
      if (each.weapon->skinName != m_Chosen) continue;
      m_Equip->setActive(each.isOwned && !each.isSelected && m_Hero->isFound());
      m_Equipped->object().setActive(each.isSelected);
      m_Buy->setActive(each.directCost.has_value() && m_Hero->isFound());
      if (each.directCost) m_Buy->get<Label>()->setText(Meta::Wallet::textOf(*each.directCost));
    }
  }

  std::vector<WeaponStat> statsOf(const WeaponConcreteTier& weapon) const {
    const StatBonuses bonuses = m_Hero->currentStatBonuses();
    auto real = [](Fixed value) { return float(value.raw) / (1 << Fixed::FRACTION_BITS); };
    const std::pair<const char*, std::function<float(const WeaponConcreteTier&)>> figures[] = {
        {"ID_Firepower", [&](const WeaponConcreteTier& of) { return float(of.GetFirePower(bonuses)); }},
        {"ID_Damage", [&](const WeaponConcreteTier& of) { return float(of.GetDamage(bonuses)); }},
        {"ID_RateOfFire", [&](const WeaponConcreteTier& of) { return of.GetRateOfFire(bonuses); }},
        {"ID_Range", [&](const WeaponConcreteTier& of) { return real(of.GetRange(bonuses)); }},
        {"ID_MagSize", [&](const WeaponConcreteTier& of) { return float(of.GetMagazineSize(bonuses)); }},
        {"ID_Accuracy", [&](const WeaponConcreteTier& of) { return float(of.GetAccuracy(bonuses)); }}};
    std::vector<WeaponStat> stats;
    for (const auto& [text, figure] : figures) {
      float most = 0;
      for (const Meta::WeaponForGui& each : m_All) most = std::max(most, figure(*each.weapon));
      stats.push_back({text, figure(weapon), figure(m_Hero->usedWeapon()), most});
    }
    return stats;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  std::string m_Chosen;
  std::vector<Meta::WeaponForGui> m_All;
  Ref<Label> m_Title, m_Kind, m_Equipped;
  Ref<MeshImage> m_Gun;
  Ref<Tiles> m_Stats;
  Ref<RowList> m_Weapons;
  Ref<Object> m_Equip, m_Buy;
};
COMPONENT(WeaponsDialog)
OPERATION(WeaponsDialog, equip)
OPERATION(WeaponsDialog, buy)
OPENED_BY(WeaponsDialog, Events::OpenWeapons)

}  // namespace QV::Gui
