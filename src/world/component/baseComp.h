#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "base/clsCoreObj.h"

class clsSceneObj;

// The kinds of component. An object has one slot for each.
enum class CompType : std::uint8_t {
  ActionComp,
  MoveComp,
  ForceMoveComp,
  PhysicalComp,
  ParryComp,
  RotateDirComp,
  WeaponComp,
  // Of fighters.
  AutoFight,
  AtkComp,
  HitInfoComp,
  SkillComp,
  ConsumeComp,
  CoolDownComp,
  CombatDataComp,
  SyncCmdComp,
  // What shows over, on and around an object.
  TitleComp,
  TitleNpcComp,
  NameComp,
  HpStrandComp,
  BossHpStrandComp,
  BuffHeaderComp,
  SmallIconComp,
  RemindComp,
  LockComp,
  GuideComp,
  CameraShakeComp,
  TailShadowComp,
  kCount
};

// In a frame the higher priority goes first.
constexpr int DefaultPri(CompType type) {
  switch (type) {
    using enum CompType;
    case NameComp: return 15;
    case ForceMoveComp:
    case BossHpStrandComp:
    case BuffHeaderComp:
    case SmallIconComp: return 12;
    case CoolDownComp: return 11;
    case TailShadowComp: return 10;
    case CameraShakeComp:
    case CombatDataComp: return 9;
    case WeaponComp: return 8;
    case RemindComp:
    case LockComp:
    case GuideComp: return 7;
    case ConsumeComp:
    case HpStrandComp: return 6;
    case HitInfoComp:
    case SkillComp: return 5;
    case AtkComp: return 4;
    case AutoFight:
    case PhysicalComp: return 3;
    case MoveComp: return 2;
    default: return 1;
  }
}

// A part of a scene object that is called at the fixed points of the object's life.
class clsBaseComp : public clsCoreObj {
  GAME_CLASS(clsBaseComp, clsCoreObj)

 public:
  clsBaseComp(clsSceneObj& owner, CompType type)
      : m_CtrlObj(owner), m_CompType(type), m_Pri(DefaultPri(type)) {}

  virtual void OnEnterWorld() {}   // the owner has been placed
  virtual void OnLeaveWorld() {}   // its model is still there
  virtual void OnModelChange() {}  // once when a model is built, and again when it has loaded
  virtual void OnUpdate() {}
  void OnDestroy() override { CutRefs(); }  // a subclass calls the base last

  CompType GetCompType() const { return m_CompType; }
  int GetPri() const { return m_Pri; }

  bool m_Stop = false;  // no frame updates
  int m_UpFrame = 1;    // updated only in the owner's frames that are a multiple of this

 protected:
  clsSceneObj& m_CtrlObj;

 private:
  CompType m_CompType;
  const int m_Pri;
};

// What a component derives from, to name its slot and the class of its owner:
//
//   class clsSkillComp : public Comp<CompType::SkillComp, clsPlayer> {
//    public:
//     explicit clsSkillComp(clsPlayer& owner);
//
//   AddCompObj<clsSkillComp>(*this);
//   if (auto* const skills = player.GetCompObj<clsSkillComp>()) ...
template <CompType type, class Owner = clsSceneObj, class Base = clsBaseComp>
class Comp : public Base {
 public:
  static constexpr CompType kCompType = type;

  explicit Comp(Owner& owner) : Base(owner, type) {}
  Owner& GetCtrlObj() const { return static_cast<Owner&>(this->m_CtrlObj); }
};

// The components of one object, by kind and in the order of their updates. Any may come or go while
// they are called.
class Components {
 public:
  // It goes last until the next UpdateCompPri. Fails if the slot is taken.
  clsBaseComp& Add(std::unique_ptr<clsBaseComp> comp);
  void DelCompObj(CompType type);  // ends it; harmless for an empty slot
  clsBaseComp* Get(CompType type) const { return m_CompObjsByType[Slot(type)].get(); }
  void UpdateCompPri();  // equal priorities keep their order

  void Tell(void (clsBaseComp::*hook)());
  void Update(int frame);
  // Ends them all. They stay in their slots, for callers under way, but are never called again.
  void OnDestroy();

 private:
  static constexpr std::size_t kSlots = static_cast<std::size_t>(CompType::kCount);
  static constexpr std::size_t Slot(CompType type) { return static_cast<std::size_t>(type); }

  template <class Step>
  void Walk(Step step);

  std::array<std::unique_ptr<clsBaseComp>, kSlots> m_CompObjsByType;
  std::array<CompType, kSlots> m_CompObjs{};
  std::size_t m_Count = 0;
};
