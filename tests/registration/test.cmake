meshloom_tests(registration
  FOLDERS fbxkit/registration fbxkit/fileio/fbx fbxkit/fileio fbxkit/conversion
    fbxkit/scene fbxkit/geometry fbxkit/shading fbxkit/animation fbxkit/deformation fbxkit/rigging
    fbxkit/manager fbxkit/object fbxkit/foundation fbxkit/platform)
