/*
 * Turns what a hero wants in one frame into a velocity, a rotation and a firing state. moveHero
 * builds a short-lived Walk around the hero's components and lets him rest, steer something else
 * or run. Within run, later steps build on earlier ones: the choice to fire sets the speed and may
 * forbid a dash, and the walking direction decides how he turns and how much speed he keeps. The
 * results are stored in the components, where the next frame finds them. DoJump merely starts a
 * jump; the Walk of the following frames carries it out.
 */
#include "simulation/rules/HeroMotion.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/ControllableEntitiesSystem.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/ConvertingHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/rules/Reloading.h"

// The code holds three angles of 9 bits, for walking from bit 0, for dashing from bit 9 and for
// shooting from bit 18, and four flags in bits 28 to 31. Bit 27 isn't read. Since >> binds tighter
// than &, an angle is first shifted down and then cut to its 9 bits. For example, 1 << 31 | 5
// means: walk in the direction coded as 5.
HeroControl HeroControl::fromInput(uint32_t code) {
  using ConvertingHelpers::ConvertFromCodedAngle;
  return {.moving = bool(code >> 31 & 1),
          .moveAngle = ConvertFromCodedAngle(code & 511),
          .dash = bool(code >> 30 & 1),
          .dashAngle = ConvertFromCodedAngle(code >> 9 & 511),
          .shooting = bool(code >> 29 & 1),
          .haveShootDirection = bool(code >> 28 & 1),
          .shootAngle = ConvertFromCodedAngle(code >> 18 & 511)};
}

namespace {
// The factor for a percentage that a status effect or a setting adds.
Fixed plusPercent(Fixed percent) { return 1 + percent / 100; }

// Holds the work of one frame. Its own fields start anew with each call of moveHero; what has to
// last longer, such as the end of a dash or the rest of a jump, is kept in the components.
class Walk {
 public:
  // Fields are initialised in the order of their declaration, so weapons, me and weapon must stay
  // declared before the fields that use them. The components are fetched with need, so isPossible
  // has to be asked first.
  Walk(Frame& f, const Hero& hero, const HeroControl& control)
      : f(f),
        hero(hero),
        control(control),
        own(assetOf<HeroConfigs>(f).GetHeroConfig(hero.player)),
        weapons(assetOf<WeaponDefinition>(f)),
        me(hero.character),
        character(f.get<PlayerCharacter>(me)),
        body(f.need<Body2D>(me)),
        aim(f.need<AimData>(me)),
        aimHelper(f.need<AimHelper>(me)),
        shooter(f.need<Shooter>(me)),
        weapon(f.need<Weapon>(me)),
        fall(f.need<FallData>(me)),
        attack(weapons.GetWeaponAttack(weapon.weaponIndex)) {}

  // PlayerCharacter isn't required here: without it the hero is moved too, but he has no dash and
  // no jump.
  static bool isPossible(Frame& f, EntityRef e) {
    return f.has<Body2D>(e) && f.has<AimData>(e) && f.has<AimHelper>(e) && f.has<Shooter>(e) && f.has<Weapon>(e) &&
           f.has<FallData>(e);
  }

  // Aiming and shooting are switched off as well, because both flags would otherwise keep their
  // values from the frame before.
  void rest() {
    body.velocity = {};
    aim.autoAim = false;
    shooter.shooting(false);
  }

  // The hero stands still while he steers something else.
  void steer(EntityRef controlled) {
    body.velocity = {};
    ControllableEntitiesSystem::UpdateControllableMove(f, controlled, control.moving, control.moveAngle);
  }

  void run() {
    // This must come first: it assigns speed, which the later steps multiply, and canDash, which
    // dash reads.
    chooseFire();
    if (character) dash();
    // speedUp is a percentage. With a speed of 0.8 and a speedUp of 25, this adds 0.8 * 25 / 100 =
    // 0.2.
    speed += speed * int(weapon.speedUp) / 100;
    Vec2 direction = moveDirection();
    Fixed ownSpeed = withEffects();  // the hero's own speed, changed by status effects and by the match's settings
    // Needs fires from chooseFire, dashStarted from dash, and moving and moveAngle from
    // moveDirection.
    Fixed turnFactor = face();
    drive(direction, ownSpeed, turnFactor);
    finish();
  }

 private:
  bool isActive(PlayerAbility ability) const { return hero.manager.HaveActive(ability); }

  // Whether the hero fires, and how fast he walks meanwhile.
  void chooseFire() {
    // The control's wish counts unless the shooting method replaces it. With StayToShoot, the hero
    // fires while he stands, has a target and is past the last frame of his dash.
    bool wanted = control.shooting;
    if (aim.shootingMethod == ShootingVariant::Autoshoot) wanted = shooter.shooting();  // auto-aim decided
    else if (aim.shootingMethod == ShootingVariant::StayToShoot)
      wanted = !control.moving && aim.aimed && (!character || f.Number > character->dashEndFrame);
    if (aimHelper.IsTransformed() || f.Global().modeSpecific.is<Tutorial2Data>()) wanted = false;

    // The minigun fires whatever `wanted` says and without a look at the ammo. The early return
    // also keeps the speed factors of the ordinary gun out.
    if (isActive(PlayerAbility::Minigun)) {
      speed = weapons.GetAbilityMinigunWeapon().runSpeedFactor * own.abilitySpeedFactor(hero);
      fires = true;
      canAutoAim = own.aimsAbility();
      canDash = false;
      return;
    }
    // Here `wanted` still decides, but the ammo of the ordinary gun doesn't matter.
    if (isActive(PlayerAbility::MakeItRain)) {
      speed = weapons.GetAbilityMakeItRainWeapon().runSpeedFactor;
      fires = wanted;
      facesTarget = true;
      return;
    }
    if (isActive(PlayerAbility::HammerTime)) {
      wanted = false;
      facesTarget = true;
    }
    fires = wanted && (!attack.useAmmo() || weapon.ammo > 0);
    // While the gun is empty, its target counts as newly found: a bot's time to react begins after the reload.
    if (!fires && aim.aimed && weapon.ammo <= 0) aim.aimedOnFrame = f.Number;
    speed = fires ? attack.moveAndAimSpeedFactor : attack.runSpeedFactor;
    speed *= own.speedFactor(f, hero, fires);
  }

  void dash() {
    // With the end frame at 0, the dash counts as long past. Once sinceDash exceeds the cooldown,
    // dashNum is cleared below and the hero may dash at once.
    if (f.Number == character->dashEndFrame && own.mayDashAgain(hero)) character->dashEndFrame = 0;
    // Negative during a dash: three frames before its end, this is -3 * DeltaTime.
    sinceDash = f.DeltaTime() * (f.Number - character->dashEndFrame);
    if (sinceDash > f.GetDashCooldown(hero.owner.valid() ? f.Global().playerHolders[hero.owner].team : NO_TEAM))
      character->dashNum = 0;

    // While a dash lasts, a further wish to dash is ignored and isn't noted as denied either.
    if (f.Number < character->dashEndFrame) {
      fall.fallSpeed -= 0.1_fp;  // the hero hops
      own.onDashing(f, hero);
    } else if (control.dash && canDash && character->dashNum < dashesAllowed()) startDash();
    else if (control.dash) character->denyDashFrame = f.Number;
    // True during the dash, when sinceDash is negative, and during the slowdown after it.
    // Otherwise dashDirection stays as it was initialised, and drive adds no dash.
    if (sinceDash < f.Config().dashSlowDownDuration) dashDirection = rotate(Vec2::up(), character->dashAngle);
  }

  int dashesAllowed() const {
    return f.Config().IsBattleEffectActive(BattleEffect::DoubleDash)
               ? assetOf<BattleEffectsConfig>(f).value(BattleEffect::DoubleDash).floor()
               : 1;
  }

  void startDash() {
    // Forgets whom the last dash hit, so that the new one starts with a clean record.
    if (DashRamData* ram = f.get<DashRamData>(me)) ram->lastHitted = {};
    // boost[0] is the percentage and boost[1] the duration. The speed-up is added before
    // withEffects counts the speed-ups of this frame.
    if (BoosterValues boost = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::DashSpeedUp, hero.player)) {
      SpeedUp::AddSpeedup(f, me, uint8_t(boost[0].floor()), f.frames(boost[1]), SpeedUpSource::DashBooster);
      f.raise(EventTriggerBoosterEffect{.player = hero.owner,
                                        .target = me,
                                        .booster = int(BoosterType::DashSpeedUp),
                                        .pos = hero.transform.Position,
                                        .h = hero.vertical.Middle()});
    }
    own.onDash(hero);
    character->dashAngle = control.dashAngle;
    character->dashNum++;
    character->dashStartFrame = f.Number;
    character->dashEndFrame = f.In(own.dashDuration(hero.perks(), f.Config().dashMainDuration));
    fall.fallSpeed -= 0.5_fp;
    // Any negative value would do: it makes dash set the direction and drive use the full
    // dashSpeed already in this frame.
    sinceDash = -1;
    dashStarted = true;
    f.raise(EventDashUsed{.player = hero.owner});
  }

  Vec2 moveDirection() {
    moving = control.moving;
    moveAngle = control.moveAngle;
    if (hero.manager.HasAbility(PlayerAbility::Charge)) {
      // The last walking direction is noted even before the charge begins, so that the charge has
      // a direction if the player lets go. While charging, he can still steer.
      if (moving) hero.manager.playerAbilitySpecialValue = moveAngle;
      if (isActive(PlayerAbility::Charge)) {  // he runs on by himself, faster and faster
        speed *= own.abilitySpeedFactor(hero);
        moveAngle = hero.manager.playerAbilitySpecialValue;
        moving = true;
      }
    }
    if (!moving) return {};
    Vec2 direction = rotate(Vec2::up(), moveAngle);
    // Bots and bosses walk straight on; the sliding is for people.
    bool human = character && !character->botData;
    return human ? aroundPosts(direction) : direction;
  }

  // Slides past small posts on the side that is nearer, instead of sticking to them.
  Vec2 aroundPosts(Vec2 direction) const {
    const Shape2D& shape = characterDefinition(f).shape;
    Fixed radius = shape.kind == Shape2D::CIRCLE ? shape.radius() : 0.5_fp;
    Vec2 ahead = hero.transform.Position + direction;
    Physics2D& physics = f.Physics();
    Vec2 post;
    Fixed nearest = fixed::LARGEST;
    // The box is centred one unit ahead and turned to the walking direction. The band restricts
    // the search to what stands at the hero's height.
    for (const Hit2D& hit : physics.overlap(Shape2D::box({radius, 1}), ahead, moveAngle, EngineLayers::MapMask,
                                            HIT_STATICS, Band::of(hero.vertical))) {
      const StaticCollider& collider = physics.staticAt(hit.staticIndex);
      // Anything that reaches 1 in either direction is a wall rather than a post, and he doesn't
      // slide around it.
      if (collider.shape.extents.x >= 1 || collider.shape.extents.y >= 1) continue;
      Fixed far = sqrDistance(collider.position, hero.transform.Position);
      if (far < nearest) {
        nearest = far;
        post = collider.position;
      }
    }
    if (nearest == fixed::LARGEST) return direction;
    // Walking up, (0, 1), with a post 0.2 to the left gives a cross product of 0.2, so he turns an
    // eighth to the right. A post dead ahead gives 0 and also sends him right.
    bool right = cross(direction, post - ahead) >= 0;
    return rotate(direction, right ? -fixed::QUARTER_PI : fixed::QUARTER_PI);
  }

  // The percentages are multiplied, not added: 20 percent faster and 20 percent slower leave 1.2 *
  // 0.8 = 0.96 of the speed.
  Fixed withEffects() {
    const RuntimeConfig& rules = f.Config();
    const BattleEffectsConfig& effects = assetOf<BattleEffectsConfig>(f);
    if (isActive(PlayerAbility::SpeedUp)) speed *= own.abilitySpeedFactor(hero);
    if (int percent = SpeedUp::UpdateAndCount(f, me, rules.maxSpeedup)) speed *= plusPercent(percent);
    if (int percent = SlowDown::UpdateAndCount(f, me, rules.maxSlowDown)) speed *= plusPercent(-percent);
    Fixed result =
        plusPercent(assetOf<BoosterConfigs>(f).GetSingleValureForBooster(BoosterType::SpeedUp, 0, hero.player)) * speed;
    if (rules.IsBattleEffectActive(BattleEffect::PlayersSpeedUp))
      result *= plusPercent(effects.value(BattleEffect::PlayersSpeedUp));
    if (rules.IsBattleEffectActive(BattleEffect::PlayerSlowDown))
      result *= plusPercent(-effects.value(BattleEffect::PlayerSlowDown));
    return result;
  }

  // The hero turns to where he shoots or walks. Returns the part of his speed that is left: less if he doesn't walk
  // where he looks.
  Fixed face() {
    Fixed& rotation = hero.transform.Rotation;
    // autoAim was set at the end of an earlier frame, by finish or rest.
    bool hasTarget = aim.autoAim && aim.aimed;
    if (!fires) {
      if (facesTarget && hasTarget) rotation = signedAngle(Vec2::up(), aim.aimDirection) - attack.aimAngleOffset;
      else faceWay(rotation);
      return 1;
    }
    if (control.haveShootDirection) {
      aim.aimDirection = rotate(Vec2::up(), control.shootAngle);
      // The gun points aimAngleOffset away from the body, so the body turns less: to aim at 90
      // degrees with an offset of 10, it stands at 80.
      rotation = control.shootAngle - attack.aimAngleOffset;
    } else if (hasTarget) {
      rotation = signedAngle(Vec2::up(), aim.aimDirection) - attack.aimAngleOffset;
    } else {
      faceWay(rotation);
      // Without a target he shoots where he faces, so the aim is derived from the body by adding
      // the offset again.
      aim.aimDirection = rotate(Vec2::up(), rotation + attack.aimAngleOffset);
    }
    return moving ? turnPenalty(fixed::abs(fixed::turn(rotation, moveAngle))) : Fixed(1);
  }

  void faceWay(Fixed& rotation) const {
    if (moving) rotation = moveAngle;
    else if (dashStarted) rotation = control.dashAngle;
  }

  // Up to an eighth of a turn no speed is lost, sideways a tenth, backwards a quarter.
  static Fixed turnPenalty(Fixed turn) {
    constexpr Fixed SIDEWAYS = Fixed::fromRaw(58983), BACKWARDS = 0.75_fp;
    if (turn <= fixed::QUARTER_PI) return 1;
    if (turn < fixed::HALF_PI) return fixed::lerp(1, SIDEWAYS, (turn - fixed::QUARTER_PI) / fixed::QUARTER_PI);
    return fixed::lerp(SIDEWAYS, BACKWARDS, (turn - fixed::HALF_PI) / fixed::QUARTER_PI);
  }

  void drive(Vec2 direction, Fixed ownSpeed, Fixed turnFactor) {
    const RuntimeConfig& rules = f.Config();
    // In the dashSlowDownDuration after a dash, the hero slows down towards ownSpeed.
    Fixed left = rules.dashSlowDownDuration > 0
                     ? 1 - fixed::clamp01(rules.dashSlowDown * sinceDash / rules.dashSlowDownDuration)
                     : Fixed(1);
    // If the hero walks, dashSpeed fades towards 0, because `velocity` also contains his ownSpeed.
    Fixed dashSpeed = fixed::lerp(moving ? Fixed() : ownSpeed, rules.dashSpeed, left);
    // With dashSpeed 12, ownSpeed 4 and left 0.75, a standing hero gets 4 + 0.75 * 8 = 10 along
    // the dash. A walking one gets 0.75 * 12 = 9, plus his own walk.
    Vec2 velocity = dashDirection * dashSpeed + turnFactor * (ownSpeed * direction);
    if (character && character->jumpTimer > 0) velocity += jump();
    // Checked before the knock-back is added, so being pushed doesn't count as moving, while a
    // jump does.
    if (velocity.sqrLength() >= Fixed::fromRaw(656)) aimHelper.lastMoveFrame = f.Number;
    aimHelper.NoteStay(f, hero.transform.Position);
    if (KnockingBack* push = f.get<KnockingBack>(me)) {
      // A push with 3 remaining updates acts in three frames; the fourth removes the component.
      if (push->remainingUpdates > 0) {
        push->remainingUpdates--;
        velocity += push->moveVector;
      } else {
        f.remove<KnockingBack>(me);
      }
    }
    body.velocity = velocity;
  }

  // The velocity of a jump, which fades. A player can steer it in the air, by two turns a second.
  Vec2 jump() {
    if (moving) {
      Fixed most = 2 * fixed::TWO_PI * f.DeltaTime();
      character->jumpAngle += fixed::clamp(fixed::turn(character->jumpAngle, moveAngle), -most, most);
    }
    // The share of time left is squared, so halfway through the jump a quarter of the speed
    // remains. It is taken before the timer goes down, so the first frame has the full speed.
    Fixed left = character->jumpTimer / f.Config().jumpDuration;
    character->jumpTimer -= f.DeltaTime();
    return rotate(Vec2::up(), character->jumpAngle) * f.Config().jumpMoveSpeed * left * left;
  }

  void finish() {
    // Takes effect in the next frame. A direction given by hand switches auto-aim off.
    aim.autoAim = canAutoAim && !control.haveShootDirection;
    bool isBoss = hero.player && hero.player->isHeroBoss;  // a boss reloads at his gun's own pace
    Fixed reloading = isBoss ? Fixed(1) : GetReloadingMult(f, hero.player, hero.live);
    // A gun reloads only in frames in which it doesn't fire.
    if (!fires && attack.ReloadUpdate(f, weapon, reloading, me, hero.player))
      f.raise(EventPlayerWeaponReloaded{.character = me});
    shooter.shooting(fires);
  }

  Frame& f;
  Hero hero;
  // A reference, so the control must outlive the Walk.
  const HeroControl& control;
  const HeroConfigBase& own;
  const WeaponDefinition& weapons;
  EntityRef me;
  PlayerCharacter* character;  // null for a boss
  Body2D& body;
  AimData& aim;
  AimHelper& aimHelper;
  Shooter& shooter;
  Weapon& weapon;
  FallData& fall;
  const WeaponAttack& attack;

  Fixed speed;
  bool fires = false, canAutoAim = true, canDash = true, facesTarget = false;
  Fixed sinceDash = fixed::LARGEST;  // seconds since the end of the dash; below 0 while it lasts
  Vec2 dashDirection;
  bool dashStarted = false;
  bool moving = false;
  Fixed moveAngle;
};
}  // namespace

// An end of the game or of the hero comes before steering, so a dead hero no longer moves what he
// controlled.
void moveHero(Frame& f, EntityRef entity, const HeroControl& control) {
  std::optional<Hero> hero = Hero::of(f, entity);
  if (!hero || !Walk::isPossible(f, entity)) return;
  Walk walk(f, *hero, control);
  if (hero->live.DestroyTimer > 0 || f.Global().gameEnded) walk.rest();
  else if (f.exists(hero->manager.controlledEntity)) walk.steer(hero->manager.controlledEntity);
  else walk.run();
}

void DoJump(Frame& f, EntityRef entity) {
  const Body2D* body = f.get<Body2D>(entity);
  const Transform2D* transform = f.get<Transform2D>(entity);
  FallData* fall = f.get<FallData>(entity);
  if (!body || !transform || !fall) return;
  constexpr Fixed STILL = 0.01_fp;
  // Each axis is compared by itself, which avoids taking an angle from a velocity that is almost
  // zero.
  bool isMoving = fixed::abs(body->velocity.x) > STILL || fixed::abs(body->velocity.y) > STILL;
  // Negative means upwards. This also happens for an entity without PlayerCharacter, which then
  // rises but gets no push forwards.
  fall->fallSpeed = -f.Config().jumpFallSpeed;
  PlayerCharacter* character = f.get<PlayerCharacter>(entity);
  if (!character) return;
  character->jumpAngle = isMoving ? signedAngle(Vec2::up(), body->velocity) : transform->Rotation;
  character->jumpTimer = f.Config().jumpDuration;
}
