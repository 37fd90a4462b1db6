#include "playtests/journey/steps/Traveller.h"

#include <chrono>
#include <thread>

#include "engine/core/Rect.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "framework/gui/GUIMenu.h"
#include "framework/modules/Project.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/gui/lessons/HighlightElementsOverlay.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/steps/Step.h"

using namespace engine;

static const Answer QUESTION{"GenericDialog", "Window/Main"}, QUESTION_OF_TWO{"GenericDialog", "Window/Confirm"},
    GIFTS{"ClaimRewardsDialog", "Window/Claim"}, HERO_FOUND{"HowToActivateHeroDialog", "Window/Close"},
    NEW_MODES{"ModeUnlockedDialog", "Window/Close"}, NEW_RANK{"NewRankReachedDialog", "Page/Continue"},
    NEW_HERO{"HeroActivationDialog", "Tap"}, FULL_OF_CRATES{"CrateUnlockReminderDialog", "Window/Anyway"},
    MAINTENANCE{"UpdateDialog", "Window/Button"};

Traveller::Traveller(const Wishes& wishes, Engine& engine, ServerClock server)
    : wishes(wishes), engine(engine), server(std::move(server)), run(engine) {
  auto& events = Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>();
  events.GetEvent<QV::Events::TutorialStepComplete>().Subscribe([this](auto& lesson) { m_Lesson = lesson.stepName; });
  events.GetEvent<QV::Events::Tutorial2Progress>().Subscribe([this](auto& lesson) { m_Lesson = lesson.stepName; });
}

double Traveller::played() const { return Time::unscaledNow() - napped; }

Container& Traveller::services() {
  return Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu()->container();
}

Object* Traveller::find(std::string_view path) const {
  for (engine::Scene* scene : engine.scenes.all())
    if (Object* found = scene->find(path, Search::ActiveOnly)) return found;
  return nullptr;
}

// ---- To press

// Says yes to each dialog that the game has opened by itself. If there is none, it does what a lesson asks for. False:
// there was neither.
bool Traveller::answerAll() {
  bool wasAsked = false;
  for (const Answer* answer : Answer::all()) {
    if (m_InUse.contains(answer->dialog)) continue;
    const std::string button = answer->dialog + "/" + answer->button;
    if (!run.until(button, 0)) continue;
    run.wait(0.5);  // what has just opened by itself takes no tap before
    run.tap(button);
    run.gone(answer->dialog, 1);
    wasAsked = true;
  }
  return wasAsked || followLesson();
}

// A lesson highlights what is to be pressed, and the player presses it. He leaves out Play, which battle() presses.
bool Traveller::followLesson() {
  const Object* lesson = find("HighlightElementsOverlay");
  if (!lesson) return false;
  const Ref overlay = lesson->get<QV::Gui::HighlightElementsOverlay>();
  for (int i = 0; i < 60 && overlay && overlay->isHolding(); i++) run.wait(0.1);
  if (!overlay || overlay->elements().empty()) return false;
  const Ref<Object> next = overlay->elements().back();
  if (!next || next->name() == "Play") return false;
  run.wait(0.6);  // until the guide has spoken
  picture(step + ", led", 0);
  if (next) tapOn(*next);
  run.wait(0.5);
  return true;
}

// Other threads do a part of what takes long. On a busy machine they may be a real second late, in which minutes of
// game time pass. So after a long wait in vain, they get some real seconds, and the player waits once again.
bool Traveller::until(std::string_view path, double seconds) {
  constexpr double LONG = 30;
  bool mayBeBusy = seconds >= LONG;
  for (double end = played() + seconds;; run.wait(0.3)) {
    if (run.until(path, 0)) return true;
    answerAll();
    if (played() >= end) {
      if (!std::exchange(mayBeBusy, false)) return run.until(path, 0);
      std::this_thread::sleep_for(std::chrono::seconds(3));
      end = played() + seconds;
    }
    for (const char* choice : {HERO, STYLE})  // a bad server may have forgotten the choice
      if (!wishes.faults.empty() && run.until(choice, 0)) {
        run.wait(0.3);
        run.tap(choice);
      }
  }
}

bool Traveller::press(std::string_view path, double seconds) {
  const auto window = path.substr(0, path.find('/'));
  const bool isAnswer = window == QUESTION.dialog;
  if (!isAnswer) m_InUse.emplace(window);
  if (!until(path, seconds)) return false;
  run.wait(0.5);            // a window that has opened by itself takes no tap sooner
  constexpr int MOST = 20;  // steps of a lesson, and windows that opened meanwhile, before the tap on `path`
  for (int i = 0; i < MOST && (isAnswer ? followLesson() : answerAll()); i++)
    if (!until(path, seconds)) return false;
  return run.tap(path);
}

void Traveller::tapOn(const Object& object) {
  const auto corners = object.rect()->worldCorners();
  run.tap((corners[0] + corners[2]).xy() / 2);
}

bool Traveller::pressWords(const std::string& words) {
  for (engine::Scene* scene : engine.scenes.all())
    for (Label* label : scene->all<Label>(Search::ActiveOnly))
      if (label->text() == words) {
        tapOn(label->object());
        return true;
      }
  return false;
}

Object* Traveller::findInList(std::string_view path, const std::function<bool(const Object&)>& isWanted) {
  constexpr int LONG = 6;  // how often he drags the list in each direction
  const Object* view = find(path);
  if (!view) return nullptr;
  m_InUse.emplace(path.substr(0, path.find('/')));
  run.wait(0.5);  // until its window has opened
  const Ref<Rect> sight = view->rect();
  const auto inSight = [&]() -> Object* {
    for (const Button* button : view->all<Button>(Search::ActiveOnly))
      if (sight->contains(button->object().position()) && isWanted(button->object())) return &button->object();
    return nullptr;
  };
  const auto corners = sight->worldCorners();
  const Vector2 middle = (corners[0] + corners[2]).xy() / 2, way{0, (corners[2].y - corners[0].y) * 0.35f};
  for (const Vector2& draws : {way, -way, -way})
    for (int i = 0; i < LONG; i++) {
      if (Object* found = inSight()) return found;
      run.drag(middle, middle + draws, 0.2);
      run.wait(1);  // until then, the list scrolls so fast that a tap only stops it
    }
  return inSight();
}

void Traveller::leave(int windows) {
  for (int i = 0; i < windows; i++) {
    run.key(Key::Back);
    run.wait(0.5);
  }
}

static Task<> give(std::vector<std::string> groups) {
  using QV::Server::DebugAddRewardServerAction;
  Container& services = Traveller::services();
  for (const std::string& group : groups) {
    auto gift = std::make_shared<DebugAddRewardServerAction>(QV::Server::RewardType::ModeSlot, 1, group);
    co_await services.get<Corvane::Core::ServerModule>().LoadRequest(gift);
  }
  co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}
void Traveller::open(std::vector<std::string> groups) {
  auto refreshed = give(std::move(groups));
  while (!refreshed.isDone()) run.wait(0.1);
}

bool Traveller::openAndClose(std::string_view button, std::string_view dialog) {
  if (!press(button) || !until(dialog)) return false;
  run.wait(1);
  picture(std::string(dialog), 0);
  run.key(Key::Back);
  if (run.gone(dialog)) return true;
  lost.push_back(std::string(dialog) + " stays when one goes back");
  return false;
}

bool Traveller::openAndBack(std::string_view button, std::string_view screen) {
  if (!press(button) || !until(screen)) return false;
  run.wait(1);
  picture(std::string(screen), 0);
  run.key(Key::Back);
  return until("MainScreen");
}

bool Traveller::buy(const Object& price) {
  run.wait(0.5);  // the window with this price may still be opening
  tapOn(price);
  run.wait(0.5);
  picture("purchase", 0);
  const bool isCrate = run.until("CratePurchaseDialog", 0);
  return press(isCrate ? "CratePurchaseDialog/One" : "ShopConfirmPurchaseDialog/Window/Buy") && until("RewardDialog");
}

// ---- The main screen

// After a battle, rewards and dialogs lie over the main screen: he closes them first.
bool Traveller::isHome() { return run.until("MainScreen", 0) && takeAll(); }

bool Traveller::takeAll() {
  constexpr int MOST = 60;  // dialogs and rewards, one after the other
  for (int i = 0; i < MOST; i++) {
    if (run.until("RewardDialog", 0.5)) {
      if (i == 1) picture("reward");
      if (run.until("RewardDialog/Go", 0)) run.tap("RewardDialog/Go");
      else run.tap(wishes.size * Vector2{0.5f, 0.1f});
      run.wait(0.5);
    } else if (!answerAll()) return true;
  }
  return false;
}

bool Traveller::goHome() {
  constexpr int DEEPEST = 8;  // windows over each other
  const auto& dialogs = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().visibleDialogs;
  const auto isThere = [&](double seconds) { return run.until("MainScreen", seconds) && dialogs.empty(); };
  for (int i = 0; i < DEEPEST && !isThere(1); i++) {
    takeAll();                 // rewards ignore the back key
    if (!isThere(0)) leave();  // on the main screen, the back key would end the game
  }
  return until("MainScreen", 30) && isHome();
}

// ---- Battles

bool Traveller::battle(bool watchesOn) {
  const auto mode = [] { return services().get<QV::Meta::ModeSlotsManager>().GetSelectedGameMode()->modeName(); };
  if (!goHome() || !press("MainScreen/Play")) return false;
  // A dialog may warn that all crate slots are full.
  for (int i = 0; i < 3 && !run.until("HowToPlayDialog", 0); i++) answerAll();
  if (run.until("HowToPlayDialog", 1)) {
    const std::string explained = mode();
    run.wait(3);
    picture("how to play");
    press("HowToPlayDialog/Window/Continue");
    if (mode() != explained) return battle(watchesOn);  // its turn ended while he read, so no battle begins
  }
  // Not all modes let players choose where to land.
  for (int i = 0; i < 300 && !find("PickSpawnScreen") && !find("Hud"); i++) run.wait(0.1);
  if (find("PickSpawnScreen")) picture("where to land");
  return playUntil([this, watchesOn] {
    if (!watchesOn && run.until("SpectateScreen/Exit", 0)) run.tap("SpectateScreen/Exit");
    return isHome();
  });
}

bool Traveller::playUntil(const std::function<bool()>& isThere) {
  if (!until("Hud", 60)) return false;
  Object* match = engine.scenes.find("GameScene1")->roots().front().get();
  Object::create("Thumbs", match).add<QV::Gui::ScriptedThumbs>().thumbs = 2;
  if (wishes.each == 0) {
    run.wait(m_Lesson.empty() ? 10 : 2);
    picture("battle");
  }
  const double step = wishes.each > 0 ? std::min(0.5, wishes.each) : 0.5;  // seconds
  for (double end = played() + 900; played() < end; run.wait(step)) {
    if (const std::string lesson = std::exchange(m_Lesson, ""); !lesson.empty()) {
      reached(lesson);
      picture(lesson, wishes.each > 0 ? 0 : 1);
    }
    if (wishes.each > 0 && played() >= m_NextPicture) picture("moment", 0);
    if (isThere()) return true;
    if (run.until("EndMenuScreen/Skip", 0)) continue;  // the results are still appearing, and he doesn't skip them
    answerAll();  // the dialog of a new rank lies over the end screen, and its button has the same name
    if (until("Continue", 0)) press("Continue");
  }
  return false;
}

// ---- What the journey reports

bool Traveller::milestone(const std::string& name, const std::function<bool()>& play) {
  step = name;
  m_InUse.clear();
  const double begin = played();
  // With --faults, an error of the server may interrupt play(), so the player tries a second time.
  const bool isReached = play() || (!wishes.faults.empty() && play());
  milestones.push_back({{"name", name}, {"seconds", played() - begin}, {"reached", isReached}});
  picture(name);
  return isReached;
}

void Traveller::picture(const std::string& name, double after) {
  if (wishes.pictures.empty()) return;
  run.wait(after);  // what has just opened is still dark
  m_NextPicture = played() + wishes.each;
  char number[8];
  std::snprintf(number, sizeof number, "%02d ", ++m_Pictures);
  run.picture(wishes.pictures + "/" + number + name + ".png");
}
