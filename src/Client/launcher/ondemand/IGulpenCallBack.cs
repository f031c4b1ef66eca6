namespace Game;

/// <summary>Receives the results of downloads during <see cref="GulpenResMgrCore.Update"/>.</summary>
public interface IGulpenCallBack
{
    void OnInitReturn(bool isSuccess, uint errorCode);

    /// <summary>Reports how many of the service's files were compared with the local ones.</summary>
    void OnInitProgress(GulpenInitStage stage, uint nowSize, uint totalSize) { }

    void OnDownloadReturn(ulong taskId, uint fileid, bool isSuccess, uint errorCode);

    void OnDownloadProgress(ulong taskId, ulong nowSize, ulong totalSize) { }

    void OnRestoreReturn(bool isSuccess, uint errorCode) { }

    void OnRestoreProgress(GulpenRestoreStage stage, uint nowSize, uint totalSize) { }

    /// <summary>
    /// A file of a batch was downloaded or has failed. With <see cref="GulpenBatchDownloadType.PBT_BatchTask"/>, the whole batch
    /// has ended.
    /// </summary>
    void OnDownloadBatchReturn(
        ulong batchTaskId, uint fileid, bool isSuccess, uint errorCode, GulpenBatchDownloadType batchType, string strRet) { }

    void OnDownloadBatchProgress(ulong batchTaskId, ulong nowSize, ulong totalSize) { }

    /// <summary>Called for each file that <see cref="GulpenConfig.showFileList"/> requests.</summary>
    void OnGulpenFileListItem(string fileName, GulpenFileListStatus st) { }
}

/// <summary>The steps of the initialization, as reported by <see cref="IGulpenCallBack.OnInitProgress"/>.</summary>
public enum GulpenInitStage
{
    PIS_Start,
    PIS_DownResSnapshot,
    PIS_UpdateFileList,
    PIS_GetResURL,
    PIS_GETFILELIST,
}

/// <summary>The steps of checking all downloaded files, as reported by <see cref="IGulpenCallBack.OnRestoreProgress"/>.</summary>
public enum GulpenRestoreStage
{
    PIS_StartRestore,
    PIS_LoadLocalFilelist,
    PIS_CheckFilelistMd5,
    PIS_RestoreEnd,
}

/// <summary>How a file differs from the one in the service.</summary>
public enum GulpenFileListStatus
{
    Gulpen_FileListStatus_Normal,
    Gulpen_FileListStatus_Update,
    Gulpen_FileListStatus_Delete,
    Gulpen_FileListStatus_Add,
}

/// <summary>Whether a result is about a whole batch of files or a single one.</summary>
public enum GulpenBatchDownloadType
{
    PBT_BatchTask,
    PBT_FileTask,
    PBT_FileTask_Retry,
}
