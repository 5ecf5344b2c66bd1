import ExpoModulesCore

/// Functions of iOS that no package offers.
public final class TiroPhoneModule: Module {
  public func definition() -> ModuleDefinition {
    Name("TiroPhone")

    // Applies to all files in the folder, also to those that are added later.
    Function("leaveOutOfBackup") { (folder: URL) in
      var folder = folder
      var values = URLResourceValues()
      values.isExcludedFromBackup = true
      try folder.setResourceValues(values)
    }
  }
}
