import ExpoModulesCore

/// Gives the app access to functions of iOS that no package offers.
public final class TiroPhoneModule: Module {
  public func definition() -> ModuleDefinition {
    Name("TiroPhone")

    // Excludes the folder from cloud backups, also files that are added to it later.
    Function("leaveOutOfBackup") { (folder: URL) in
      var folder = folder
      var values = URLResourceValues()
      values.isExcludedFromBackup = true
      try folder.setResourceValues(values)
    }
  }
}
