#pragma once

#include <cstdint>
#include <initializer_list>
#include <random>

namespace platform {

// Chance that can be repeated, on every machine.
class Dice {
public:
  // The throws that follow depend on nothing that was thrown before.
  void StartTurn(uint64_t seed, uint64_t turn) {
    std::seed_seq parts{uint32_t(seed), uint32_t(seed >> 32), uint32_t(turn)};
    engine_.seed(parts);
  }

  // From 0, and less than `sides`, which must be at least 1.
  int Below(int64_t sides) { return static_cast<int>(engine_() % static_cast<uint64_t>(sides)); }
  int Between(int first, int last) { return first + Below(int64_t{last} - first + 1); }
  bool Hits(int percent) { return Below(100) < percent; }
  template <typename Things>
  auto& OneOf(Things&& things) {
    return things[static_cast<size_t>(Below(std::ssize(things)))];
  }
  // The place of one of the weights.
  int Weighted(std::initializer_list<int> weights) {
    int sum = 0;
    for (const int weight : weights) sum += weight;
    int rest = Below(sum);
    int place = 0;
    for (const int weight : weights) {
      if (rest < weight) break;
      rest -= weight;
      ++place;
    }
    return place;
  }

private:
  std::mt19937_64 engine_;
};

}  // namespace platform
