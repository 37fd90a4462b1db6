/*
 * Gathers colours, lists of colours and gradients in one object that all callers share and can't
 * change. FIELDS ties each member to the line of the same name in the file, and loading goes
 * through that list. Plain colours are read straight from their members; where a number or a code
 * picks the colour, the Get functions choose the entry and settle what odd values give. The static
 * helpers turn a colour into text for markup.
 */
#pragma once
// The colours of the game by what they mean, from content/Definitions/Presets/Game.colors. They are read once:
//
//   const ColorPreset& colors = ColorPreset::get();
//   m_Ring->setColor(colors.friendly.withAlpha(0.3f));

#include "engine/core/Curve.h"
#include "simulation/enums/DamageTypes.h"
#include "tools/names/Fields.h"

namespace QV::Graphic {

// To add a colour, declare it, name it in FIELDS and give it a line in the file. Without the line
// the log says that it is missing; without the entry in FIELDS the line is logged as unknown, and
// the member is never filled.
struct ColorPreset {
  // Loads at the first call and returns the same object from then on, so mistakes in the file are
  // logged once, and a change of the file shows only after a restart.
  static const ColorPreset& get();

  // The names are also the keys in the file, spelling and capitals included, so renaming one means
  // changing the member, FIELDS and the file together. A colour whose line is missing keeps its
  // default value.
  engine::Color gold, yellow, yellowSoft, azure, darkAzure, white, heroGreen, purple, playerPurple, orange, pink, grey,
      lightGrey, blue, lightBlue, lossRed, pinkHot, pinkPunk, orangeBrown, yellowClan, greenClan, greenDarkClan, taupe,
      rageRed, softRed, lightRed, veryLightRed, lightGreen, strongGreen, darkGold, lockedColor, friendly, enemy,
      notTaking, enemyTakeItem, crateTakingProgress, gadgetBaseColor, meOutline, enemyPlayerOutline, zombieOutline,
      itemOutline, heal, hurt, dealDamage, dealCritDamage, dealSuperCritDamage, kevlar, trapMy, trapEnemy,
      friendlyHealingPole, enemyHealingPole, friendlyInvisibilityPole, enemyInvisibilityPole, playerEnemy,
      playerFriendly, friendlyShield, enemyShield, undyingEffectColor, berserkerOrb, bloodthirstsOrb, CombinedOrb,
      rikoAbilityFriendlyColor, rikoAbilityEnemyColor, tdmTeamColor, tdmEnemyColor, tdmWinText, tdmWinGlow, tdmLossText,
      tdmLossGlow, localHealthBarColor, localLowHealthBarColor, otherHealthBarColor, vehicleHealthBarColor,
      positiveEffectBar, negativeEffectBar, tauntEffectBar, shootButtonHold, dashProgressColor, circleIndicatorsBgColor,
      waypointerCrown, gameModifierAdvantage, gameModifierDrawback, plunderLadderRecordYellow, apexAbilityGreen,
      apexAbilityBlue, apexAbilityVisualSecondaryGreen, apexAbilityVisualGreen, apexAbilityVisualRed,
      apexAbilityVisualBlue, maxBoosterTierGreen, playerTitleDefault, victoryColor, defeatColor, vipGolden,
      friendListGreen, friendListOrange, tugOfWarYellow, socialDarkGreen, playerLevelRecordAcquired,
      playerLevelRecordUnacquired, chatLocalMessageBackground, chatOtherMessageText, chatOtherMessageName, shopTagSale,
      shopTagFree, shopPriceThemeFree, shopPriceThemeAd, shopPriceThemeCurrencyOrInApp, shopGreen,
      offerMegaGlowColorDefault, legendaryPassTheme, legendaryPassYellow, seasonPassExtraBgColor,
      seasonPassExtraBgColorPlus, boosterProlongedTime, weaponUpgradeOrange, weaponUpgradePurple, weaponUpgradeGreen,
      weaponLevelUp, waHexPurple, taskCheckmarkBlue, taskCheckmarkGolden, taskGreen, strokeNodeNormal, strokeNodePerk,
      strokeNodeBooster, gearUpgrade, statHealth, statArmor, statFirepower;

  // As long as its line in the file. No function here guards the index, so whoever reads it must
  // keep to the size.
  std::vector<engine::Color> itemQualityColors;   // by quality
  // Its length decides where GetInPartyColor() changes over: with four entries, places 0 to 3 have
  // their own colours and place 4 gets playerFriendly.
  std::vector<engine::Color> playerInTeamColors;  // by place in a party
  // Needs at least one entry, because GetClanRankColor() moves each rank to one that exists.
  std::vector<engine::Color> clanRankColors;      // by rank
  // The order matters and three entries are needed, as GetTaskColor() reads them by the fixed
  // places 0, 1 and 2; at() throws if the list is shorter.
  std::vector<engine::Color> taskGroupColors;     // daily, weekly, monthly

  // Filled from the same file and by the same loop as the colours, so the rules for names hold
  // here, too.
  engine::Gradient friendlyPoison, enemyPoison, friendlySmoke, enemySmoke, weaponStatUpgrade, weaponGuiStatUBarFg,
      enemyProjectile, enemyFlare, friendlyProjectile, friendlyFlare, payloedPathtToMyBase, payloedPathtToEnemyBase;

  // A negative index counts as the first place. One past the end gives playerFriendly, not the
  // last entry.
  engine::Color GetInPartyColor(int index) const;
  // A rank outside the list takes the nearest end: -1 gives the first colour, and a rank that is
  // too high the last.
  engine::Color GetClanRankColor(int rank) const;
  // Only "W" and "M", in capitals, pick the weekly and the monthly colour. Any other code, an
  // empty one included, gives the daily one.
  engine::Color GetTaskColor(std::string_view groupCode) const;
  engine::Color taskGolden() const { return GetTaskColor("M"); }
  // Only poison has gradients here; for other damage the result is a default Gradient, whichever
  // side it is on.
  engine::Gradient GetDamageParticleGradient(bool friendly, DamageType damageType) const;

  // Wraps the text in a colour tag, for labels that read markup.
  static std::string ColorText(std::string_view text, engine::Color color);
  static std::string hex(engine::Color color);  // "#" and six digits, without its alpha
  // Like the two below, builds a new string at each call, so code that runs often had better keep
  // the result.
  std::string goldString() const { return hex(gold); }
  std::string azureString() const { return hex(azure); }
  std::string darkGoldString() const { return hex(darkGold); }

  // Loading takes both the names and the members from this list; a member that isn't in it stays
  // at its default.
  FIELDS(gold, yellow, yellowSoft, azure, darkAzure, white, heroGreen, purple, playerPurple, orange, pink, grey,
         lightGrey, blue, lightBlue, lossRed, pinkHot, pinkPunk, orangeBrown, yellowClan, greenClan, greenDarkClan,
         taupe, rageRed, softRed, lightRed, veryLightRed, lightGreen, strongGreen, darkGold, lockedColor, friendly,
         enemy, notTaking, enemyTakeItem, crateTakingProgress, gadgetBaseColor, meOutline, enemyPlayerOutline,
         zombieOutline, itemOutline, heal, hurt, dealDamage, dealCritDamage, dealSuperCritDamage, kevlar, trapMy,
         trapEnemy, friendlyHealingPole, enemyHealingPole, friendlyInvisibilityPole, enemyInvisibilityPole, playerEnemy,
         playerFriendly, friendlyShield, enemyShield, undyingEffectColor, berserkerOrb, bloodthirstsOrb, CombinedOrb,
         rikoAbilityFriendlyColor, rikoAbilityEnemyColor, tdmTeamColor, tdmEnemyColor, tdmWinText, tdmWinGlow,
         tdmLossText, tdmLossGlow, localHealthBarColor, localLowHealthBarColor, otherHealthBarColor,
         vehicleHealthBarColor, positiveEffectBar, negativeEffectBar, tauntEffectBar, shootButtonHold,
         dashProgressColor, circleIndicatorsBgColor, waypointerCrown, gameModifierAdvantage, gameModifierDrawback,
         plunderLadderRecordYellow, apexAbilityGreen, apexAbilityBlue, apexAbilityVisualSecondaryGreen,
         apexAbilityVisualGreen, apexAbilityVisualRed, apexAbilityVisualBlue, maxBoosterTierGreen, playerTitleDefault,
         victoryColor, defeatColor, vipGolden, friendListGreen, friendListOrange, tugOfWarYellow, socialDarkGreen,
         playerLevelRecordAcquired, playerLevelRecordUnacquired, chatLocalMessageBackground, chatOtherMessageText,
         chatOtherMessageName, shopTagSale, shopTagFree, shopPriceThemeFree, shopPriceThemeAd,
         shopPriceThemeCurrencyOrInApp, shopGreen, offerMegaGlowColorDefault, legendaryPassTheme, legendaryPassYellow,
         seasonPassExtraBgColor, seasonPassExtraBgColorPlus, boosterProlongedTime, weaponUpgradeOrange,
         weaponUpgradePurple, weaponUpgradeGreen, weaponLevelUp, waHexPurple, taskCheckmarkBlue, taskCheckmarkGolden,
         taskGreen, strokeNodeNormal, strokeNodePerk, strokeNodeBooster, gearUpgrade, statHealth, statArmor,
         statFirepower, itemQualityColors, playerInTeamColors, clanRankColors, taskGroupColors, friendlyPoison,
         enemyPoison, friendlySmoke, enemySmoke, weaponStatUpgrade, weaponGuiStatUBarFg, enemyProjectile, enemyFlare,
         friendlyProjectile, friendlyFlare, payloedPathtToMyBase, payloedPathtToEnemyBase)
};

}  // namespace QV::Graphic
