#pragma once

#include <array>
#include <deque>
#include <unordered_map>

#include "base/keyedTimers.h"
#include "core/closure.h"
#include "screen/scene/services.h"
#include "world/object/clsSceneObj.h"

class clsWorldData;

// Puts an object into the scene for every record that the managers announce, and takes it away with
// its record. It also knows the looks that the server shares under version numbers.
class clsSceneObjFactory : public SceneObjFactory {
 public:
  using Maker = Closure<std::unique_ptr<clsSceneObj>()>;
  using TouchMgrMaker = Closure<std::unique_ptr<clsBaseTouchMgr>()>;

  clsSceneObjFactory();

  // The class of a kind. Where none is registered, a plain object that can walk stands for it.
  //   objFactory().Register<clsMonster>(ObjKind::Monster);
  template <class T>
  void Register(ObjKind kind) {
    m_Makers[static_cast<std::size_t>(kind)] = [] { return std::make_unique<T>(); };
  }
  void RegisterTouchMgr(TouchMgrMaker maker) { m_TouchMgrMaker = std::move(maker); }
  std::unique_ptr<clsSceneObj> New(ObjKind kind) const;  // OnCreate is the caller's

  // In the main city all but the hero and the NPCs wait their turn, one a second, unless forced.
  void AddSceneObj(clsWorldData& record, bool Force = false);
  void DelObj(const Value& Uid) override;

  struct DynShape {
    int ShapeId = 0;
    AttachList Attach;
  };
  // None until the look has arrived. The first call for a version asks the server.
  const DynShape* GetDynShape(int ShapeVer);
  Value GetDynShapeId(const Value& ShapeVer) override;
  void UpdateDynShape(const Value& ShapeVer, const Value& ShapeId, const Value& Attach) override;

  std::unique_ptr<clsBaseSceneObj> NewPlayer() override { return New(ObjKind::Player); }
  std::unique_ptr<clsBaseTouchMgr> NewTouchMgr() override;

 private:
  struct Waiting {
    Ref<clsWorldData> record;
    Value uid;
    Ref<SceneNode> world;  // for which it was announced
  };

  void Listen(clsListener& manager, const std::string& kind);
  void MakeObj(clsBase3DScene& scene, clsWorldData& record, ObjKind kind);
  void Enqueue(clsWorldData& record);
  void OnWaitCreateObj();

  std::array<Maker, static_cast<std::size_t>(ObjKind::kCount)> m_Makers;
  TouchMgrMaker m_TouchMgrMaker;
  std::deque<Waiting> m_WaitCreateMap;
  std::unordered_map<int, DynShape> m_AllDynShapes;  // shape 0 = asked for
  KeyedTimers m_Timers;
};

clsSceneObjFactory& objFactory();
