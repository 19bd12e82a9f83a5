#pragma once

#include <array>
#include <span>

#include "base/module.h"
#include "combat/fighter/fighter.h"

struct SkillActionInfo;

// Tells the player that the energy is full, but not more often than every few seconds.
class EnergyNotice : public Module {
 public:
  void Show();

 private:
  std::optional<std::int64_t> m_LastTime;  // seconds
};

// The resources of a player or a companion: "St", "Sh", "Hp", "Op" and "Sp", as far as it has
// attributes of these names. They come back with time and with hits, and pay for the skills of its
// grooves and for missiles. The skills of its slots pay in their own phase.
class clsConsumeComp : public Comp<CompType::ConsumeComp, clsBaseFighter> {
 public:
  using Amounts = std::span<const ResourceAmount>;

  explicit clsConsumeComp(clsBaseFighter& owner);

  void OnInit() { m_IsInited = true; }  // it does nothing before
  void OnUpdate() override;

  // Only the first hit of an attack gives anything back. Without an action, a player's current one.
  void AllowRecovery() { m_DoneRecover = false; }
  void OnAttack(const HitInfo& hit, const SkillActionInfo* action = nullptr);
  void OnAttackByMissile(Amounts RecoverPoint, Amounts OpResume);

  struct Cost {
    bool isEnough = true;
    ResourceAmount need;
  };
  Cost CheckConsume(ActState state);
  void OnConsume();  // of the current action, as far as it can

  // For the UsePoint of a missile's row. It pays all or nothing.
  bool CheckConsumeMissile(Amounts UsePoint) const;
  bool OnConsumeMissile(Amounts UsePoint);

 private:
  static constexpr std::size_t kResources = 5;

  const SkillActionInfo* GetCurAction() const;
  double Get(Name resource) const { return GetCtrlObj().GetByName(resource).Number(); }
  double Factor(Name attribute, double otherwise) const;
  double MissileCost(const ResourceAmount& listed) const;
  bool TellBuffs() const;  // that the hero is about to gain or spend; true = the price is waived
  bool Gain(const ResourceAmount& gain);

  std::array<double, kResources> m_LastUpdateTime;  // seconds: when each is due
  bool m_IsInited = false;
  bool m_DoneRecover = false;
};
