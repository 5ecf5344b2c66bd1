import ExpoModulesCore

/// What the app needs of a phone, and no package gives.
public final class TiroPhoneModule: Module {
  public func definition() -> ModuleDefinition {
    Name("TiroPhone")

    // With everything in it, also what comes later.
    Function("leaveOutOfBackup") { (folder: URL) in
      var folder = folder
      var values = URLResourceValues()
      values.isExcludedFromBackup = true
      try folder.setResourceValues(values)
    }
  }
}
