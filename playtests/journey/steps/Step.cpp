/*
 * Collects the steps, habits and answers that other files define as static objects, and puts the
 * steps in playing order. Each constructor stores its object's address, so the object must live as
 * long as the program.
 */
#include "playtests/journey/steps/Step.h"

#include <algorithm>
#include <stdexcept>

// The list is created on first call, so a constructor in another file can fill it however early it
// runs.
static std::vector<const Step*>& steps() {
  static std::vector<const Step*> all;
  return all;
}
static std::vector<const Answer*>& answers() {
  static std::vector<const Answer*> all;
  return all;
}

static std::vector<const Habit*>& habits() {
  static std::vector<const Habit*> all;
  return all;
}

Step::Step(std::string name, std::string after, Whom whom, std::function<bool(Traveller&)> play)
    : name(std::move(name)), after(std::move(after)), whom(whom), play(std::move(play)) {
  steps().push_back(this);
}

Habit::Habit(std::string name, Kind kind, std::function<int()> waiting, std::function<bool(Traveller&)> play)
    : name(std::move(name)), kind(kind), waiting(std::move(waiting)), play(std::move(play)) {
  habits().push_back(this);
}
const std::vector<const Habit*>& Habit::all() { return habits(); }

Answer::Answer(std::string dialog, std::string button) : dialog(std::move(dialog)), button(std::move(button)) {
  answers().push_back(this);
}
const std::vector<const Answer*>& Answer::all() { return answers(); }

static void addThoseAfter(const std::string& name, std::vector<const Step*>& ordered) {
  std::vector<const Step*> next;
  for (const Step* step : steps())
    if (step->after == name) next.push_back(step);
  // Capitals sort first: "VIP" comes before "legendary pass", and that before "tasks".
  std::ranges::sort(next, {}, &Step::name);
  for (const Step* step : next) {
    ordered.push_back(step);
    // Everything that follows a step is played before its next sibling. Two steps sharing a name
    // would each list the same followers.
    addThoseAfter(step->name, ordered);
  }
}

std::vector<const Step*> Step::all() {
  std::vector<const Step*> ordered;
  addThoseAfter("", ordered);
  // Catches a misspelt `after` and steps that wait for each other in a circle.
  for (const Step* step : steps())
    if (std::ranges::find(ordered, step) == ordered.end())
      throw std::logic_error("the step '" + step->name + "' comes after '" + step->after + "', which nobody reaches");
  return ordered;
}
